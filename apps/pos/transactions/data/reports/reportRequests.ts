import { getSupabaseClient } from '@/app/backend/client';
import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { answerOf } from '@/app/backend/rpc';
import { loadTestMode } from '@/app/backend/testModeStore';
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
  // In a header, so that a backend which keeps one report for both modes still knows the call.
  const isTest = await loadTestMode(restaurantId, signal);
  const call = getSupabaseClient().rpc('get_pos_closeout_report_v2', at);
  const row = object(await answerOf(call.setHeader('x-pos-test-mode', String(isTest)), signal));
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
