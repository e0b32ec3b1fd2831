import { showRefusal } from '@/ui/notices/showNotices';
import { useOwnNotices } from '@/ui/notices/useOwnNotices';
import { useBusyAction } from '@/ui/useBusyAction';

const FAILED = 'Could not sign in';
const OWN_NOTICES = [FAILED];

/** One sign-in request at a time, each failure as the same notice. */
export function useSignInRequest() {
  useOwnNotices(OWN_NOTICES);
  const { busy, run } = useBusyAction();
  const send = (fallback: string, request: () => Promise<unknown>) =>
    run(request, (error) => showRefusal(FAILED, error, fallback));
  return { busy, send };
}
