import { showNotices } from '@/ui/notices/showNotices';
import { loadStoredAccount } from './restoreSession';
import { applyAdminContext } from './signIn';

/** The owner may have lost a location that refuses its calls. Nothing works at it any more, so another has to be chosen. */
export async function leaveLostLocation(restaurantId: string, stopped: AbortSignal): Promise<void> {
  const context = await loadStoredAccount();
  if (!context || stopped.aborted || context.restaurants.some(({ id }) => id === restaurantId)) return;
  await applyAdminContext(context);
  const message = 'This account no longer has access to the location. Nothing saved on this device is lost.';
  showNotices([{ kind: 'info', size: 'large', title: 'Location not available', message }]);
}
