import { readWithDeadline } from '@/backend/readWithDeadline';
import { callRpc } from '@/backend/rpc';
import { callWebApi, requireWebApi } from '@/backend/webApi';
import { object, text } from '@/lib/looseValues';
import type { SavedReport } from '@/printing/model/reports/savedReport';
import { recheckingOnFailure } from '@/session/data/registerState';

const DEADLINE_MS = 30_000;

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
    requireWebApi('The POS API address is missing.');
    const request = { body, signal, signedOut: 'Please sign in again.', failed: 'Please try again.' };
    return (await callWebApi('/api/pos/reports', request)) as SavedReport;
  }
  return readWithDeadline(generate, undefined, DEADLINE_MS);
}

type AnyKindRequest = Omit<ReportRequest, 'kind'>;

export const generateReport = (request: AnyKindRequest) => requestReport({ ...request, kind: 'z' });
export const generateXReport = (request: AnyKindRequest) => requestReport({ ...request, kind: 'x' });

async function requestCloseoutReport(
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

/** The report that waits at the register. There is none any more once another register has confirmed it. */
export const loadCloseoutReport = (restaurantId: string, registerId: string, signal: AbortSignal) =>
  recheckingOnFailure(restaurantId, requestCloseoutReport(restaurantId, registerId, signal));
