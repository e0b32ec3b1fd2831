import { isConnectionError } from '@/lib/posErrorMessages';
import type { NoticeInput } from './notice';

/** Staff must hear about money and paper whatever the connection does. */
const CONSEQUENTIAL = /payment|refund|charge|print|receipt|not confirmed|outcome|saved|void|cancel/i;
const FAILED_READ =
  /^Could not (load|read|refresh|check)\b|^(Settings refresh|(Campaigns|Table summary|Customer|Setting|Shift hours|Kitchen|Table) unavailable)$/i;

/** Whether an error notice only repeats what the offline strip already says. */
export function isPassiveConnectionNotice(
  { kind, title, message = '', background }: NoticeInput,
  offline: boolean,
): boolean {
  if (kind !== 'error') return false;
  const isRoutine = background || (FAILED_READ.test(title) && !CONSEQUENTIAL.test(`${title} ${message}`));
  return isRoutine && (offline || isConnectionError(message));
}
