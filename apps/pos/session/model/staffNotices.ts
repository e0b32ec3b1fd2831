import { twoDigits } from '@/lib/dateText';
import type { NoticeInput } from '@/ui/notices/notice';
import type { StaffAction, StaffActionResult } from './register';

export function waitText(seconds: number): string {
  const minutes = Math.floor(seconds / 60);
  const rest = seconds % 60;
  return minutes > 0 ? `${minutes}m ${twoDigits(rest)}s` : `${rest}s`;
}

/** The backend's account of a shift action or a close, with the register called by the name staff know. */
export function staffActionNotice(
  action: StaffAction,
  { eventTitle, eventMessage }: Pick<StaffActionResult, 'eventTitle' | 'eventMessage'>,
  registerName: string,
): NoticeInput {
  const kind = action === 'toggle_break' || eventTitle === 'Break ended' ? 'break' : 'register';
  if (action !== 'close_register') return { kind, title: eventTitle, message: eventMessage };
  return {
    kind,
    title: eventTitle.replace(/^Register\b/, () => registerName),
    message:
      eventMessage === 'There is no open register day to close.'
        ? `There is no open day to close for ${registerName}.`
        : eventMessage,
  };
}
