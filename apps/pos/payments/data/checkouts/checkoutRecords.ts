import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import { createStoredCheckouts, warnUnrecorded } from './storedCheckouts';

// Only this device knows what a checkout's ticket says, and it may never hear that the order went through. So the
// order is on record from before the request leaves until its prints are in the queue.

export type CheckoutRecord = {
  snapshot: OrderPrintSnapshot;
  sentAt: number;
};

const { list, change } = createStoredCheckouts<CheckoutRecord>('korvel.unsettled-checkouts.v1');
/** Tabs whose checkout is under way, or has been answered and is about to queue its own prints. */
const attendedTabIds = new Set<string>();

/** Sends a checkout with its order on record. A record that cannot be stored stops no payment. */
export async function sendOnRecord<Answer>(snapshot: OrderPrintSnapshot, send: () => Promise<Answer>) {
  const { restaurantId, tabId } = snapshot;
  attendedTabIds.add(tabId);
  await change(restaurantId, (records) => {
    records[tabId] = { snapshot, sentAt: Date.now() };
  }).catch(warnUnrecorded);
  try {
    return await send();
  } catch (error) {
    attendedTabIds.delete(tabId);
    throw error;
  }
}

/** The order's prints are queued, or it needs none. A record that stays is merely settled once more. */
export async function forgetCheckout({ restaurantId, tabId }: OrderPrintSnapshot): Promise<void> {
  await change(restaurantId, (records) => delete records[tabId]).catch(() => undefined);
  attendedTabIds.delete(tabId);
}

/** The checkouts that failed or were cut short, as far as this device could tell. */
export async function unansweredCheckouts(restaurantId: string): Promise<CheckoutRecord[]> {
  const records = await list(restaurantId);
  return records.filter(({ snapshot }) => !attendedTabIds.has(snapshot.tabId));
}

/** False once staff have pressed again, perhaps with other lines. */
export async function isStillUnanswered({ snapshot, sentAt }: CheckoutRecord): Promise<boolean> {
  const records = await unansweredCheckouts(snapshot.restaurantId);
  return records.some((each) => each.snapshot.tabId === snapshot.tabId && each.sentAt === sentAt);
}
