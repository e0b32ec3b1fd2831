import { z } from 'zod';
import { control, forRestaurant } from './control';

export const outboxControls = {
  /** Newest first: this restaurant's messages and those that belong to none, to one recipient if given. */
  outbox: control(forRestaurant.extend({ to: z.string() }).partial(), ({ restaurantId, to }, { outbox }) =>
    outbox
      .newestFirst()
      .filter((message) => !message.restaurantId || message.restaurantId === restaurantId)
      .filter((message) => !to || message.to === to),
  ),
};
