import { type LooseRecord, objects } from '@/lib/looseValues';

// Questions about a row of `orders` with its payments.

const CALLED_OFF: unknown[] = ['declined', 'cancelled', 'voided'];
const AT_THE_COUNTER: unknown[] = ['cash', 'external_card'];
const TAKEN: unknown[] = ['succeeded', 'partially_refunded', 'refunded'];

export const isCalledOff = (order: LooseRecord): boolean => CALLED_OFF.includes(order.status);

export const isUnpaid = (order: LooseRecord): boolean => order.payment_status === 'not_paid';

/** The payment in cash or on a card reader, if the order had one. */
export const counterPaymentOf = (order: LooseRecord): LooseRecord | undefined =>
  objects(order.payment_transactions).find(
    ({ type, status, provider }) =>
      type === 'payment' && TAKEN.includes(status) && AT_THE_COUNTER.includes(provider),
  );

/** Where the backend has no column for the device, it may have been this one: two tickets are better than none. */
export function wasPaidAt(deviceId: string, order: LooseRecord): boolean {
  const payment = counterPaymentOf(order);
  return payment !== undefined && (payment.device_id === undefined || payment.device_id === deviceId);
}
