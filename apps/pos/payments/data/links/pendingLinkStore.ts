import { type LooseRecord, object } from '@/lib/looseValues';
import type { PendingLinkPayment } from '../../model/pendingLinkPayment';
import { createOwedPrints } from '../owedPrints';

function isStoredLink({ tab, printSnapshot, delivery }: LooseRecord): boolean {
  const { id, tabNumber } = object(tab);
  const isOfTab = typeof id === 'string' && typeof tabNumber === 'number';
  return isOfTab && Boolean(printSnapshot) && (delivery === 'sms' || delivery === 'qr');
}

export const pendingLinkStore = createOwedPrints<PendingLinkPayment>({
  keyPrefix: 'korvel.pending-link-payments.v1',
  idOf: ({ tab }) => tab.id,
  isValid: isStoredLink,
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
