import { callRpc } from '@/backend/rpc';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { onAppStateChange } from '@/platform/appState';
import { isDelegate } from '../model/account';
import type { AuthState } from '../model/authState';
import { atRegister } from './registerApi';
import { patchSession, session } from './sessionStore';
import { returnsFromDialog, subscribeSystemDialogEnd, systemDialogPending } from './systemDialogs';

function lock(staffLockAction: AuthState['staffLockAction']) {
  const { activeStaff, activeRegister, pinDisabled } = session.get();
  patchSession({ activeStaff: null, staffMenuOpen: true, staffLockAction });
  if (pinDisabled || !activeStaff || !activeRegister) return;
  callRpc('lock_pos_register_staff', { ...atRegister(activeRegister), p_staff_id: activeStaff.id }).catch(
    (error: unknown) => console.error('Could not record POS register lock', error),
  );
}

export function lockStaff(): void {
  lock('unlock');
}

/** Locks the register and opens the PIN pad on closing it. */
export function requestRegisterClose(): void {
  if (!isDelegate(session.get().admin)) lock('close_register');
}

export function cancelRegisterClose(): void {
  patchSession({ staffLockAction: 'unlock' });
}

let timesLeft = 0;

/** Answers a test of whether the register has been locked since, as its tablet was put away. */
export function noteDepartures(): () => boolean {
  const before = timesLeft;
  return () => timesLeft !== before;
}

/** Leaving the app locks the register, unless the app itself opened what is in front of it. */
export function lockWhenAway(): Unsubscribe {
  function lockUnless(present: boolean) {
    if (present || systemDialogPending() || session.get().pinDisabled) return;
    timesLeft += 1;
    patchSession({ activeStaff: null });
  }
  return joined([
    onAppStateChange(lockUnless),
    subscribeSystemDialogEnd(() => void returnsFromDialog().then(lockUnless)),
  ]);
}
