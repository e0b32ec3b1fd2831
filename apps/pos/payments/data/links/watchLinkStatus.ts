/*
 * Follows the progress of one tab's payment link. Realtime changes and a five-second poll lead to
 * the same refresh, which reads the row and reports its marks, while connection changes reach the
 * same callback by themselves. A caller therefore gets partial news and has to merge it into what
 * it already knows.
 */
import { getSupabaseClient } from '@/backend/client';
import { readWithDeadline } from '@/backend/readWithDeadline';
import { answerOf } from '@/backend/rpc';
import { watchRealtime } from '@/backend/watchRealtime';
import type { Unsubscribe } from '@/lib/listeners';
import { object } from '@/lib/looseValues';
import type { PaymentLinkLiveStatus } from '../../model/linkProgress';

const TABLE = 'pos_payment_link_status';
const LINK_POLL_MS = 5_000;

function readStatus(tabId: string, signal: AbortSignal) {
  const query = getSupabaseClient()
    .from(TABLE)
    .select('tab_id,sent_at,opened_at,paid_at')
    .eq('tab_id', tabId);
  // No row for the tab is an empty answer here, not an error.
  return answerOf(query.maybeSingle(), signal);
}

/** Only the marks that are set, so that none is ever taken back. */
export async function readLinkMarks(
  tabId: string,
  life?: AbortSignal,
): Promise<Partial<PaymentLinkLiveStatus>> {
  // Timestamps become plain flags: a row with only sent_at set gives { sent: true }, without
  // opened or paid as false.
  const row = object(await readWithDeadline((signal) => readStatus(tabId, signal), life));
  return {
    ...(!!row.sent_at && { sent: true }),
    ...(!!row.opened_at && { opened: true }),
    ...(!!row.paid_at && { paid: true }),
  };
}

export function watchLinkStatus(
  tabId: string,
  report: (news: Partial<PaymentLinkLiveStatus>) => void,
): Unsubscribe {
  return watchRealtime({
    name: `payment-link:${tabId}`,
    table: TABLE,
    filter: `tab_id=eq.${tabId}`,
    pollMs: LINK_POLL_MS,
    async refresh(life) {
      // The next poll, change or reconnection makes up for a read that fails.
      const marks = await readLinkMarks(tabId, life).catch(() => null);
      // The watch may have ended during the read, so a late answer is discarded.
      if (marks && !life.aborted) report(marks);
    },
    connected: (connected) => report({ connected }),
  });
}
