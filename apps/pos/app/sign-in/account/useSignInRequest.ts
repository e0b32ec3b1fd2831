import { showFailure } from '@/ui/notices/showNotices';
import { useBusyAction } from '@/ui/useBusyAction';

/** One sign-in request at a time, each failure as the same notice. */
export function useSignInRequest() {
  const { busy, run } = useBusyAction();
  const send = (fallback: string, request: () => Promise<unknown>) =>
    run(request, (error) => showFailure('Could not sign in', error, fallback));
  return { busy, send };
}
