import type { Unsubscribe } from '@/lib/listeners';
import { storeEffect } from '@/lib/storeEffect';
import { showFailure, showNotices } from '@/ui/notices/showNotices';
import { isDelegate, isDelegateRole } from '../model/account';
import type { AuthState } from '../model/authState';
import type { PosRegister, StaffAction, StaffActionResult } from '../model/register';
import { staffActionNotice } from '../model/staffNotices';
import { announceFailure, pinRefusal } from './pinRefusal';
import { performStaffAction, readDelegateStaff } from './registerApi';
import { recheckingOnFailure } from './registerState';
import { isStillAt, patchSession, requireRegister, session } from './sessionStore';
import { noteDepartures } from './staffLock';

function refuseIfMoved({ restaurantId }: PosRegister) {
  if (!isStillAt(restaurantId))
    throw new Error('Location changed. Please continue at the selected location.');
}

async function openAsDelegate(register: PosRegister, action: StaffAction): Promise<StaffActionResult> {
  if (action !== 'unlock') throw new Error('Cash drawer and staff shift actions are for restaurant staff.');
  const staff = await readDelegateStaff(register.restaurantId);
  refuseIfMoved(register);
  if (!staff || !isDelegateRole(staff.roleName.toLowerCase())) {
    throw new Error('Your account could not open this POS.');
  }
  patchSession({ heldStage: null, staffMenuOpen: false, activeStaff: staff });
  return {
    staff,
    registerStatus: session.get().registerStatus === 'open' ? 'open' : 'closed',
    dayStarted: false,
    attendanceStatus: 'clocked_out',
    eventTitle: 'Support access',
    eventMessage: 'Location opened.',
  };
}

function applyUnlock(register: PosRegister, result: StaffActionResult, wasLeft: boolean) {
  const { staff, registerStatus } = result;
  if (result.attendanceStatus === 'on_break') {
    patchSession({ activeStaff: null });
    throw announceFailure(result.eventTitle, result.eventMessage);
  }
  if (result.dayStarted) {
    // Nobody is signed in yet: after the opening count the PIN pad asks again.
    patchSession({
      registerStatus,
      activeStaff: null,
      heldStage: { stage: 'opening', registerId: register.id },
    });
    showNotices([{ kind: 'register', title: 'New day started', message: 'Enter the opening control sum.' }]);
    return;
  }
  // Somebody else may have woken the tablet.
  if (wasLeft) return patchSession({ registerStatus, heldStage: null });
  patchSession({ registerStatus, heldStage: null, staffMenuOpen: false, activeStaff: staff });
  showNotices([{ kind: 'staff', title: 'Staff login', message: staff.fullName }]);
}

function applyOtherAction(register: PosRegister, action: StaffAction, result: StaffActionResult) {
  const hasClosed = action === 'close_register' && result.eventTitle === 'Register closed';
  patchSession({
    registerStatus: result.registerStatus,
    staffLockAction: 'unlock',
    ...(hasClosed && {
      activeStaff: null,
      staffMenuOpen: true,
      heldStage: { stage: 'closing', registerId: register.id },
    }),
  });
  showNotices([staffActionNotice(action, result, session.get().deviceName || register.name)]);
}

/** Does what the PIN pad offers, in the name of whoever the PIN belongs to. */
export async function authenticateStaff(
  pin: string,
  action: StaffAction = 'unlock',
  occurredAt?: string,
): Promise<StaffActionResult> {
  const { admin, deviceName } = session.get();
  const register = requireRegister(deviceName);
  if (isDelegate(admin)) return openAsDelegate(register, action);

  const wasLeft = noteDepartures();
  const call = performStaffAction(register, { pin, action, occurredAt });
  const result = await recheckingOnFailure(register.restaurantId, call);
  refuseIfMoved(register);
  if (!result) {
    throw await pinRefusal(register.restaurantId, {
      notice: 'You entered the wrong PIN.',
      failure: 'PIN not recognised. Check the PIN and try again.',
    });
  }
  if (action === 'unlock') applyUnlock(register, result, wasLeft());
  else applyOtherAction(register, action, result);
  return result;
}

function awaitsOwnerSignIn(state: AuthState): boolean {
  const isReady =
    state.activeRegister !== null &&
    state.deviceSetupComplete &&
    state.adminPinStatus === 'ready' &&
    state.registerStatus !== 'loading';
  const isIdle = !state.activeStaff && !state.staffMenuOpen && !state.heldStage;
  return state.pinDisabled && !isDelegate(state.admin) && isReady && isIdle;
}

/** A register whose PIN is switched off signs the owner in by itself, once each time it falls idle. */
export function signOwnerInWhenIdle(): Unsubscribe {
  return storeEffect(
    session,
    (state) => [awaitsOwnerSignIn(state)],
    (state) => {
      if (!awaitsOwnerSignIn(state)) return;
      const nextTurn = setTimeout(() => {
        authenticateStaff('').catch((error: unknown) => showFailure('Owner sign-in failed', error));
      });
      return () => clearTimeout(nextTurn);
    },
  );
}
