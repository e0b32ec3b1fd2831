import { expect, it } from 'vitest';
import type { PendingLinkPayment } from '../model/pendingLinkPayment';
import { rememberedCheckout } from './unpaidCheckout';

it.each([
  { displayName: null, isRemembered: true },
  { displayName: 'T4', isRemembered: false },
])('reopens a given-up link from memory only where its total cannot have moved: %o', (row) => {
  const tab = { deferredOrderId: 'order', fulfillmentType: 'dine_in', displayName: row.displayName };
  const link = { tab, checkoutDraft: {} } as PendingLinkPayment;
  expect(rememberedCheckout('order', link) !== null).toBe(row.isRemembered);
});
