import { type LooseRecord, object } from '@/lib/looseValues';
import { keyValue } from '@/platform/keyValue';
import type { PendingLinkPayment } from '../../model/pendingLinkPayment';
import { createOwedPrints } from '../owedPrints';

export const UNREADABLE_LINKS = {
  title: 'Saved payment links could not be read',
  message:
    'Links that this device sent can still be paid, but will not print. Check Transactions before charging those orders again.',
};

export function isStoredLink({ tab, printSnapshot }: LooseRecord): boolean {
  const { id, tabNumber } = object(tab);
  return typeof id === 'string' && typeof tabNumber === 'number' && Boolean(printSnapshot);
}

export const pendingLinkStore = createOwedPrints<PendingLinkPayment>({
  keyPrefix: 'korvel.pending-link-payments.v1',
  idOf: ({ tab }) => tab.id,
  isValid: (stored) => isStoredLink(stored) && (stored.delivery === 'sms' || stored.delivery === 'qr'),
  unreadable: UNREADABLE_LINKS,
  // No link goes out that a restart would forget.
  storage: keyValue,
});

export const loadPendingLinks = pendingLinkStore.list;

export const savePendingLink = ({ restored: _, ...payment }: PendingLinkPayment) =>
  pendingLinkStore.keep(payment);

export const updatePendingLink = (restaurantId: string, tabId: string, patch: Partial<PendingLinkPayment>) =>
  pendingLinkStore.change(restaurantId, tabId, (payment) => payment && { ...payment, ...patch });

export const removePendingLink = (restaurantId: string, tabId: string) =>
  pendingLinkStore.change(restaurantId, tabId, () => undefined);

const isUndelivered = (payment?: PendingLinkPayment): payment is PendingLinkPayment =>
  !!payment && !(payment.initialDeliveryStarted || payment.sent || payment.qrDocument || payment.qrPrinted);

/** Only the first caller ever is granted it, so a customer gets one message or slip even if the app stops halfway. */
export async function claimInitialLinkDelivery(restaurantId: string, tabId: string) {
  const payment = await pendingLinkStore.change(restaurantId, tabId, (stored) =>
    isUndelivered(stored) ? { ...stored, initialDeliveryStarted: true } : stored,
  );
  return { claimed: isUndelivered(payment), payment };
}
