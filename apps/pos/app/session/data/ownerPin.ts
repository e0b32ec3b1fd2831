import { keepTrying } from '@/app/backend/keepTrying';
import { backendErrorCode } from '@/app/backend/rpc';
import { callWhileAwaited } from '@/app/backend/whileAwaited';
import { createLatestRequest } from '@/lib/latestRequest';
import type { Unsubscribe } from '@/lib/listeners';
import { storeEffect } from '@/lib/storeEffect';
import { showFailure } from '@/ui/notices/showNotices';
import { type AuthState, needsOwnerPin } from '../model/authState';
import { pinRefusal } from './pinRefusal';
import { readSwitch } from './registerApi';
import { isStillAt, patchSession, requireLocation, session } from './sessionStore';
import { signOut } from './signIn';

const SET_UP = 'setup_pos_owner_pin';

/** Whether one still has to be set. */
const isPinMissing = (restaurantId: string) =>
  readSwitch(SET_UP, { p_restaurant_id: restaurantId, p_pin: null });

const checks = createLatestRequest();

function checkOwnerPin(askIfRequired: (restaurantId: string) => Promise<boolean>): void {
  const signal = checks.begin();
  const state = session.get();
  const restaurantId = state.selectedRestaurant?.id;
  if (!restaurantId) return;
  patchSession({ adminPinStatus: needsOwnerPin(state) ? 'loading' : 'ready' });
  // Only the register knows whether the PIN is switched off; its arrival runs this check again.
  if (!needsOwnerPin(state) || !state.activeRegister) return;

  const ask = async () => {
    const isRequired = await askIfRequired(restaurantId);
    if (!signal.aborted) patchSession({ adminPinStatus: isRequired ? 'required' : 'ready' });
  };
  keepTrying(ask, signal, (error) => {
    if (session.get().adminPinStatus !== 'error') showFailure('Could not load owner PIN', error);
    patchSession({ adminPinStatus: 'error' });
  });
}

export const refreshAdminPin = () => checkOwnerPin(isPinMissing);

/** Asks while the register is still being assigned, so that the first check need not wait for another answer. */
function checkAtLocation(state: AuthState): Unsubscribe | undefined {
  const location = state.selectedRestaurant;
  if (!location) return;
  let earlyAnswer = needsOwnerPin(state) ? isPinMissing(location.id).catch(() => null) : null;

  async function askIfRequired(restaurantId: string) {
    const answer = earlyAnswer;
    earlyAnswer = null;
    return (await answer) ?? isPinMissing(restaurantId);
  }

  return storeEffect(
    session,
    ({ pinDisabled, activeRegister }) => [pinDisabled, activeRegister?.id],
    ({ pinDisabled }) => {
      // It would be old news by the time the PIN is switched on again.
      if (pinDisabled) earlyAnswer = null;
      checkOwnerPin(askIfRequired);
      return checks.cancel;
    },
  );
}

export function followOwnerPin(): Unsubscribe {
  return storeEffect(session, (state) => [state.selectedRestaurant, state.admin], checkAtLocation);
}

const isOwnerPin = (restaurantId: string, pin: string) =>
  readSwitch('verify_pos_admin_pin', { p_restaurant_id: restaurantId, p_pin: pin });

const isSetTo = async (restaurantId: string, pin: string) =>
  !(await isPinMissing(restaurantId)) && isOwnerPin(restaurantId, pin);

export async function saveAdminPin(pin: string): Promise<void> {
  const location = requireLocation();
  // An earlier press may have set this very PIN, and lost its answer.
  await callWhileAwaited(SET_UP, { p_restaurant_id: location.id, p_pin: pin }).catch(
    async (error: unknown) => {
      if (!backendErrorCode(error) || !(await isSetTo(location.id, pin))) throw error;
    },
  );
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
