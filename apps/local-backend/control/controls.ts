import { backOfficeControls } from './backOffice';
import { sessionShortcuts } from './sessionShortcuts';
import { clockControls } from './clock';
import type { Control } from './control';
import { outboxControls } from './outboxControls';
import { restaurantControls } from './restaurants';

export const controls: Record<string, Control> = {
  ...clockControls,
  ...outboxControls,
  ...restaurantControls,
  ...sessionShortcuts,
  ...backOfficeControls,
};
