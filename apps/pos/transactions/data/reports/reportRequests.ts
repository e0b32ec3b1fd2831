import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { callRpc } from '@/app/backend/rpc';
import { accessToken, readWebApi, requireWebApi, sendWebApi } from '@/app/backend/webApi';
import { object, text } from '@/lib/looseValues';
import type { SavedReport } from '../../model/reports/savedReport';

const DEADLINE_MS = 30_000;
const SIGNED_OUT = 'Please sign in again.';

export type ReportKind = 'x' | 'z';

export interface ReportRequest {
  restaurantId: string;
  test: boolean;
  kind: ReportKind;
  /** The same id is answered with the same saved report. */
  requestId: string;
}

function requestReport(body: ReportRequest): Promise<SavedReport> {
  async function generate(signal: AbortSignal) {
    const token = await accessToken(SIGNED_OUT);
    requireWebApi('The POS API address is missing.');
    const response = await sendWebApi('/api/pos/reports', { body, token, signal });
    return (await readWebApi(response, 'Please try again.')) as SavedReport;
  }
  return readWithDeadline(generate, undefined, DEADLINE_MS);
}

type AnyKindRequest = Omit<ReportRequest, 'kind'>;

export const generateReport = (request: AnyKindRequest) => requestReport({ ...request, kind: 'z' });
export const generateXReport = (request: AnyKindRequest) => requestReport({ ...request, kind: 'x' });

/** The report that the register's closing count froze. */
export async function loadCloseoutReport(
  restaurantId: string,
  registerId: string,
  signal: AbortSignal,
): Promise<SavedReport> {
  const at = { p_restaurant_id: restaurantId, p_register_id: registerId };
  const row = object(await callRpc('get_pos_closeout_report_v2', at, signal));
  if (![row.report_id, row.generated_at, row.as_of].every(text)) {
    throw new Error('The saved closeout report is unavailable. Please retry.');
  }
  return {
    id: text(row.report_id),
    business_date: text(row.business_date),
    generated_at: text(row.generated_at),
    source: 'closeout',
    is_test: row.is_test === true,
    snapshot: { ...row, as_of: text(row.as_of) },
  };
}
