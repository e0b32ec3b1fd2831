import { callRpc } from '@/backend/rpc';
import { showFailure } from '@/ui/notices/showNotices';
import { waitText } from '../model/staffNotices';

const announced = new WeakSet<object>();

/** Raises the notice, and gives the error to fail with. */
export function announceFailure(title: string, message: string, failure = message): Error {
  showFailure(title, message);
  const error = new Error(failure);
  announced.add(error);
  return error;
}

/** Whether staff have already been told of this failure. */
export const wasAnnounced = (error: unknown): boolean => error instanceof Error && announced.has(error);

/** The backend refuses a wrong PIN and a locked one alike, so the wait has to be asked for. */
export async function pinRefusal(restaurantId: string, wrong: { notice: string; failure: string }) {
  const seconds = Number(await callRpc('get_pos_pin_retry_after_seconds', { p_restaurant_id: restaurantId }));
  if (!(seconds > 0)) return announceFailure('Wrong PIN', wrong.notice, wrong.failure);
  const wait = waitText(seconds);
  return announceFailure(
    'PIN temporarily locked',
    `Try again in ${wait}.`,
    `PIN entry is locked for ${wait}.`,
  );
}
