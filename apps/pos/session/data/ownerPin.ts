import { keepTrying } from '@/backend/keepTrying';
import { backendErrorCode } from '@/backend/rpc';
import { createLatestRequest } from '@/lib/latestRequest';
import type { Unsubscribe } from '@/lib/listeners';
import { storeEffect } from '@/lib/storeEffect';
import { showFailure } from '@/ui/notices/showNotices';
import { needsOwnerPin } from '../model/authState';
import { pinRefusal } from './pinRefusal';
import { readSwitch } from './registerApi';
import { isStillAt, patchSession, requireLocation, session } from './sessionStore';
import { signOut } from './signIn';

/** Sets the PIN, if one is given, and answers whether one still has to be set. */
const setupOwnerPin = (restaurantId: string, pin: string | null = null) =>
  readSwitch('setup_pos_owner_pin', { p_restaurant_id: restaurantId, p_pin: pin });

const checks = createLatestRequest();

export function refreshAdminPin(): void {
  const signal = checks.begin();
  const state = session.get();
  const restaurantId = state.selectedRestaurant?.id;
  if (!restaurantId) return;
  patchSession({ adminPinStatus: needsOwnerPin(state) ? 'loading' : 'ready' });
  // Only the register knows whether the PIN is switched off; its arrival runs this check again.
  if (!needsOwnerPin(state) || !state.activeRegister) return;

  const ask = async () => {
    const isRequired = await setupOwnerPin(restaurantId);
    if (!signal.aborted) patchSession({ adminPinStatus: isRequired ? 'required' : 'ready' });
  };
  keepTrying(ask, signal, (error) => {
    if (session.get().adminPinStatus !== 'error') showFailure('Could not load owner PIN', error);
    patchSession({ adminPinStatus: 'error' });
  });
}

export function followOwnerPin(): Unsubscribe {
  return storeEffect(
    session,
    (state) => [state.selectedRestaurant, state.admin, state.pinDisabled, state.activeRegister?.id],
    () => {
      refreshAdminPin();
      return checks.cancel;
    },
  );
}

const isOwnerPin = (restaurantId: string, pin: string) =>
  readSwitch('verify_pos_admin_pin', { p_restaurant_id: restaurantId, p_pin: pin });

const isSetTo = async (restaurantId: string, pin: string) =>
  !(await setupOwnerPin(restaurantId)) && isOwnerPin(restaurantId, pin);

export async function saveAdminPin(pin: string): Promise<void> {
  const location = requireLocation();
  // An earlier press may have set this very PIN, and lost its answer.
  await setupOwnerPin(location.id, pin).catch(async (error: unknown) => {
    if (!backendErrorCode(error) || !(await isSetTo(location.id, pin))) throw error;
  });
  if (isStillAt(location.id)) patchSession({ adminPinStatus: 'ready' });
}

/** Signs the device out, after checking the owner's PIN where there is one. */
export async function confirmAdminSignOut(pin: string): Promise<void> {
  if (needsOwnerPin(session.get())) {
    const { id } = requireLocation();
    if (!(await isOwnerPin(id, pin))) {
      throw await pinRefusal(id, {
        notice: 'Enter the signed-in owner’s PIN.',
        failure: 'Owner PIN not recognised.',
      });
    }
  }
  await signOut();
}
