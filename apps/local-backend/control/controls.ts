import { clockControls } from './clock';
import type { Control } from './control';
import { outboxControls } from './outboxControls';
import { restaurantControls } from './restaurants';

export const controls: Record<string, Control> = {
  ...clockControls,
  ...outboxControls,
  ...restaurantControls,
};
