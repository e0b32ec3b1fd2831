import { getSupabaseClient } from '@/app/backend/client';
import { readWithDeadline } from '@/app/backend/readWithDeadline';
import { answerOf } from '@/app/backend/rpc';
import { loadTestMode } from '@/app/backend/testModeStore';
import { callWebApi, requireWebApi } from '@/app/backend/webApi';
import { recheckingOnFailure } from '@/app/session/data/registerState';
import { readAnswer } from '@/lib/answers';
import { object } from '@/lib/looseValues';
import type { SavedReport } from '../../model/reports/savedReport';
import { savedReport } from '../transactionAnswers';

const DEADLINE_MS = 30_000;
const FAILED = 'Please try again.';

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
    const request = { body, signal, signedOut: 'Please sign in again.', failed: FAILED };
    return readAnswer(savedReport, await callWebApi('/api/pos/reports', request), FAILED);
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
  // In a header, so that a backend which keeps one report for both modes still knows the call.
  const isTest = await loadTestMode(restaurantId, signal);
  const call = getSupabaseClient().rpc('get_pos_closeout_report_v2', at);
  const row = object(await answerOf(call.setHeader('x-pos-test-mode', String(isTest)), signal));
  const report = { ...row, id: row.report_id, source: 'closeout', snapshot: row };
  return readAnswer(savedReport, report, 'The saved closeout report is unavailable. Please retry.');
}

/** The report that waits at the register. There is none any more once another register has confirmed it. */
export const loadCloseoutReport = (restaurantId: string, registerId: string, signal: AbortSignal) =>
  recheckingOnFailure(restaurantId, requestCloseoutReport(restaurantId, registerId, signal));
