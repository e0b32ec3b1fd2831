import { getSupabaseClient } from '@/app/backend/client';
import { foregroundTask } from '@/app/backend/foregroundTask';
import { answerOf } from '@/app/backend/rpc';
import type { Unsubscribe } from '@/lib/listeners';
import { objects } from '@/lib/looseValues';
import { getPosTabStatus } from '@/order/data/tabs/posTabDrafts';
import type { IssuedLink } from '../../model/pendingLinkPayment';
import { createStoredCheckouts, warnUnrecorded } from '../checkouts/storedCheckouts';
import { announceLatePayment, showPrintWarning } from '../paymentPrints';
import { printPaidLink } from './settlePaidLink';
import { LINK_POLL_MS, readLinkMarks } from './watchLinkStatus';

// When staff choose another method, the customer still holds a link that can be paid. So it is followed, unseen, for
// as long as its tab has anything to pay.

const CALLED_OFF: unknown[] = ['declined', 'cancelled', 'voided'];

const { list, change } = createStoredCheckouts<IssuedLink>('korvel.given-up-links.v1');

export function recordGivenUpLink({
  restaurantId,
  tab,
  staffName,
  printSnapshot,
}: IssuedLink): Promise<void> {
  return change(restaurantId, (links) => {
    links[tab.id] = { restaurantId, tab, staffName, printSnapshot };
  }).catch(warnUnrecorded);
}

/** A record that stays is merely settled once more. */
export function forgetGivenUpLink({ restaurantId, tab }: IssuedLink): Promise<void> {
  return change(restaurantId, (links) => delete links[tab.id]).catch(() => undefined);
}

async function isStillDue(tabId: string, life: AbortSignal): Promise<boolean> {
  const status = await getPosTabStatus(tabId, life);
  if (status !== 'closed') return status === 'open';
  const query = getSupabaseClient().from('orders').select('status,payment_status').eq('pos_tab_id', tabId);
  return objects(await answerOf(query, life)).some(
    (order) => order.payment_status === 'not_paid' && !CALLED_OFF.includes(order.status),
  );
}

async function settle(link: IssuedLink, life: AbortSignal) {
  // Asked in this order, so that a link which is paid between the two reads is not let go.
  if (await isStillDue(link.tab.id, life)) return;
  const { paid } = await readLinkMarks(link.tab.id, life);
  if (paid) {
    const payment = await printPaidLink(link, life);
    if (payment.printWarning) showPrintWarning(payment.printWarning);
    else announceLatePayment(link.printSnapshot, payment);
  }
  await forgetGivenUpLink(link);
}

export async function settleGivenUpLinks(restaurantId: string, life: AbortSignal): Promise<void> {
  await Promise.all((await list(restaurantId)).map((link) => settle(link, life)));
}

export function watchGivenUpLinks(restaurantId: string): Unsubscribe {
  const task = foregroundTask((life) => settleGivenUpLinks(restaurantId, life), LINK_POLL_MS);
  task.start();
  return task.stop;
}
