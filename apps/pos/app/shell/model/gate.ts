import { isDelegate } from '@/session/model/account';
import { type AuthState, controlSumStageOf, needsOwnerPin } from '@/session/model/authState';

export type GateScreen =
  | 'loading'
  | 'sign-in'
  | 'delegate-selection'
  | 'location-selection'
  | 'owner-pin'
  | 'device-name'
  | 'control-sum'
  | 'main'
  | 'delegate-access'
  | 'staff-pin';

/** The one full screen that the session calls for. The first test that holds decides. */
export function gateScreenOf(state: AuthState): GateScreen {
  const delegate = isDelegate(state.admin);
  if (state.status === 'loading') return 'loading';
  if (state.status === 'signedOut') return 'sign-in';
  if (!state.selectedRestaurant) return delegate ? 'delegate-selection' : 'location-selection';
  if (needsOwnerPin(state) && state.adminPinStatus !== 'ready') return 'owner-pin';
  if (!state.deviceSetupComplete) return 'device-name';
  if (state.registerStatus === 'loading' || !state.activeRegister) return 'loading';
  if (controlSumStageOf(state)) return 'control-sum';
  if (state.activeStaff) return 'main';
  return delegate && !state.staffMenuOpen ? 'delegate-access' : 'staff-pin';
}

/** The gate is still waiting for the backend to say which screen is due. */
export function isGateWaiting(state: AuthState): boolean {
  const screen = gateScreenOf(state);
  return screen === 'loading' || (screen === 'owner-pin' && state.adminPinStatus === 'loading');
}

/** Nobody is in the middle of anything, so an update may restart the app. */
export function isSafeToReload(state: AuthState): boolean {
  return ['sign-in', 'staff-pin', 'delegate-access'].includes(gateScreenOf(state));
}
