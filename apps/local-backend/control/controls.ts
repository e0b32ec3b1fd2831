/*
 * Merges the groups of controls into one table, from which controlRoutes looks up a control by its
 * key. The keys share one namespace: if two groups used the same one, the later spread would
 * silently replace the earlier.
 */
import { backOfficeControls } from './backOffice';
import { cardProviderControls } from './cardProvider';
import { clockControls } from './clock';
import type { Control } from './control';
import { onlineOrderControls } from './onlineOrders';
import { outboxControls } from './outboxControls';
import { paymentLinkControls } from './paymentLinks';
import { releaseControls } from './releases';
import { restaurantControls } from './restaurants';
import { sessionShortcuts } from './sessionShortcuts';
import { tableGuestControls } from './tableGuests';

export const controls: Record<string, Control> = {
  ...cardProviderControls,
  ...clockControls,
  ...outboxControls,
  ...onlineOrderControls,
  ...tableGuestControls,
  ...paymentLinkControls,
  ...releaseControls,
  ...restaurantControls,
  ...sessionShortcuts,
  ...backOfficeControls,
};
