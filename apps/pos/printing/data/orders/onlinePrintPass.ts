import { checkPosConnection, isPosOffline } from '@/backend/posConnection';
import { errorMessage } from '@/lib/errors';
import type { LooseRecord } from '@/lib/looseValues';
import { isConnectionError } from '@/lib/posErrorMessages';
import { isAppActive } from '@/platform/appState';
import type { KitchenFeed } from '@/tabs/model/kitchenFeed';
import { automaticOnlineDocument } from '../../model/documents/onlineOrderDocument';
import { isOfTill } from '../../model/documents/onlineOrderItems';
import type { PrintDocument } from '../../model/documents/printDocument';
import { isUnsent } from '../../model/jobs/printJob';
import { enqueueDocuments } from '../jobs/enqueue';
import { makeTicketClaimable } from '../jobs/orderTickets';
import { startSending } from '../printDocuments';
import { getDocumentProfiles } from '../printers/printerRoles';
import { resumeQueuedOnlinePrints } from '../savedPrints';
import { isInTrouble } from '../sender/backgroundNotices';
import type { OnClaimed } from '../sender/claimOnlineOrder';
import { listOnlineReceipts } from './onlineReceiptRequest';

export interface OnlinePrinting {
  restaurantId: string;
  isTest: boolean;
  signal: AbortSignal;
  onClaimed: OnClaimed;
  /** Hears why orders cannot be had or prepared, or the empty text once all is well. */
  onProblem(problem: string): void;
}

/** Every device asks for the orders at least this often. */
export const ONLINE_POLL_MS = 15_000;

const leftToOthersSince = new Map<string, number>();

/**
 * One device prints all of an order. So one whose kitchen printer is in trouble lets the others ask first, and one that has
 * none, and would print the customer copy alone, asks last.
 */
async function isLeftToOthers(ticket: PrintDocument): Promise<boolean> {
  const printers = await getDocumentProfiles(ticket);
  const troubles = await Promise.all(printers.map((printer) => isInTrouble(ticket.restaurantId, printer)));
  if (troubles.includes(false)) return false;
  const since = leftToOthersSince.get(ticket.dedupKey) ?? Date.now();
  leftToOthersSince.set(ticket.dedupKey, since);
  return Date.now() - since < (printers.length > 0 ? ONLINE_POLL_MS : 2 * ONLINE_POLL_MS);
}

/** The order's jobs that have yet to print, on every printer here that takes them. They are stored once. */
async function unsentJobs(order: LooseRecord, feed: KitchenFeed) {
  const ticket = automaticOnlineDocument(order, feed);
  if (await isLeftToOthers(ticket)) return [];
  await makeTicketClaimable(ticket);
  const copies = isOfTill(order) ? [] : [automaticOnlineDocument(order, feed, 'receipt')];
  const jobs = await enqueueDocuments(ticket, copies);
  return jobs.filter(isUnsent);
}

/**
 * Sends this device's unsent online jobs, and those of the orders that the web API lists for it. It does not wait for the
 * printers: one that is slow to fail must not hold up the next order on another.
 */
export async function onlinePrintPass(printing: OnlinePrinting): Promise<void> {
  const { restaurantId, isTest, signal, onClaimed } = printing;
  const tell = (problem: string) => signal.aborted || printing.onProblem(problem);
  if (signal.aborted || !isAppActive()) return;
  try {
    await resumeQueuedOnlinePrints(restaurantId, isTest, onClaimed);
    if (isPosOffline()) return;

    const feed = await listOnlineReceipts(restaurantId, isTest, signal);
    let problem = '';
    for (const order of feed.orders) {
      if (signal.aborted) return;
      try {
        for (const job of await unsentJobs(order, feed)) startSending(job, onClaimed);
      } catch (error) {
        problem = errorMessage(error, 'An online receipt could not be prepared.');
      }
    }
    tell(problem);
  } catch (error) {
    if (isConnectionError(error)) checkPosConnection();
    else tell(errorMessage(error, 'Online printing disconnected. Retrying automatically.'));
  }
}
