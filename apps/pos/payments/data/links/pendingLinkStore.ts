import { parseJson } from '@/lib/json';
import { object } from '@/lib/looseValues';
import { createKeyedQueue } from '@/lib/serialQueue';
import { keyValue } from '@/platform/keyValue';
import type { PendingLinkPayment } from '../../model/pendingLinkPayment';

/** Reads take their turn too, so each operation sees everything that was asked for before it. */
const inTurn = createKeyedQueue();

const keyOf = (restaurantId: string) => `korvel.pending-link-payments.v1.${restaurantId}`;

function isValid(value: unknown, restaurantId: string): value is PendingLinkPayment {
  const record = object(value);
  const tab = object(record.tab);
  return (
    record.restaurantId === restaurantId &&
    typeof tab.id === 'string' &&
    typeof tab.tabNumber === 'number' &&
    (record.delivery === 'sms' || record.delivery === 'qr') &&
    Boolean(record.printSnapshot)
  );
}

async function read(restaurantId: string): Promise<PendingLinkPayment[]> {
  const stored = parseJson((await keyValue.getItem(keyOf(restaurantId))) || '[]');
  if (!Array.isArray(stored)) throw new Error('Saved payment links could not be read.');
  return stored.filter((value) => isValid(value, restaurantId));
}

function write(restaurantId: string, payments: PendingLinkPayment[]): Promise<void> {
  if (payments.length === 0) return keyValue.removeItem(keyOf(restaurantId));
  return keyValue.setItem(
    keyOf(restaurantId),
    JSON.stringify(payments.map(({ restored: _, ...kept }) => kept)),
  );
}

function change(restaurantId: string, edit: (payments: PendingLinkPayment[]) => PendingLinkPayment[]) {
  return inTurn(restaurantId, async () => write(restaurantId, edit(await read(restaurantId))));
}

const without = (payments: PendingLinkPayment[], tabId: string) =>
  payments.filter(({ tab }) => tab.id !== tabId);

const patched = (payments: PendingLinkPayment[], tabId: string, patch: Partial<PendingLinkPayment>) =>
  payments.map((payment) => (payment.tab.id === tabId ? { ...payment, ...patch } : payment));

export const loadPendingLinks = (restaurantId: string) => inTurn(restaurantId, () => read(restaurantId));

export const savePendingLink = (payment: PendingLinkPayment) =>
  change(payment.restaurantId, (payments) => [...without(payments, payment.tab.id), payment]);

export const updatePendingLink = (restaurantId: string, tabId: string, patch: Partial<PendingLinkPayment>) =>
  change(restaurantId, (payments) => patched(payments, tabId, patch));

export const removePendingLink = (restaurantId: string, tabId: string) =>
  change(restaurantId, (payments) => without(payments, tabId));

/** Only the first caller ever is granted it, so a customer gets one message or slip even if the app stops halfway. */
export function claimInitialLinkDelivery(restaurantId: string, tabId: string) {
  return inTurn(restaurantId, async () => {
    const payments = await read(restaurantId);
    const payment = payments.find(({ tab }) => tab.id === tabId);
    const claimed =
      !!payment &&
      !(payment.initialDeliveryStarted || payment.sent || payment.qrDocument || payment.qrPrinted);
    if (claimed) await write(restaurantId, patched(payments, tabId, { initialDeliveryStarted: true }));
    return { claimed, payment };
  });
}
