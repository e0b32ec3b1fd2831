import { z } from 'zod';
import { validated } from '../api/frame';
import type { Backend } from '../backend';

export type Control = (body: unknown, backend: Backend) => Promise<unknown>;

/** The simulator panel and the test helpers add the restaurant's id to every input. */
export const forRestaurant = z.object({ restaurantId: z.guid('Open a location on the tablet first.') });

/** Something that the world outside the tablet does. It acts with every right. */
export function control<Shape extends z.ZodType>(
  shape: Shape,
  act: (input: z.output<Shape>, backend: Backend) => unknown,
): Control {
  return async (body, backend) => act(validated(shape, body), backend);
}
