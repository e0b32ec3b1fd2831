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
const mayBe = (deviceId: string, recorded: unknown) => recorded === undefined || recorded === deviceId;

/** Whether this device's checkout made the order, rather than a timer, a link or another register. */
export const wasPlacedBy = (deviceId: string, order: LooseRecord): boolean =>
  mayBe(deviceId, order.checkout_device_id);

/** Of a paid order. In doubt it was: staff can tell whether a payment is one too many. */
export const wasPaidElsewhere = (deviceId: string, order: LooseRecord): boolean =>
  counterPaymentOf(order)?.device_id !== deviceId;

export function wasPaidAt(deviceId: string, order: LooseRecord): boolean {
  const payment = counterPaymentOf(order);
  return payment !== undefined && mayBe(deviceId, payment.device_id);
}
