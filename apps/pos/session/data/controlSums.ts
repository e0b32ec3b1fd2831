import { backendErrorCode } from '@/backend/rpc';
import { isDelegate } from '../model/account';
import { callAtRegister, saveControlSum } from './registerApi';
import { recheckingOnFailure } from './registerState';
import { isStillAt, patchSession, requireRegister, session } from './sessionStore';

/** Records the cash counted in the drawer. The closing count leads on to the closeout report. */
export async function recordControlSum(amountMinor: number): Promise<void> {
  if (isDelegate(session.get().admin)) throw new Error('Cash counts are for restaurant staff.');
  const register = requireRegister();
  if (!Number.isSafeInteger(amountMinor) || amountMinor < 0) throw new Error('Enter a valid cash amount.');

  const saving = saveControlSum(register, amountMinor);
  const countedFor = await recheckingOnFailure(register.restaurantId, saving);
  if (!isStillAt(register.restaurantId)) return;
  patchSession({
    heldStage: countedFor === 'closing' ? { stage: 'closeout_summary', registerId: register.id } : null,
  });
}

/** Reopens the day whose closing count is pending. */
export async function cancelCloseout(): Promise<void> {
  const register = session.get().activeRegister;
  if (!register) throw new Error('Select a register first.');
  try {
    await recheckingOnFailure(register.restaurantId, callAtRegister('cancel_pos_closeout', register));
  } catch (error) {
    if (backendErrorCode(error) !== 'PGRST202') throw error;
    throw new Error(
      'The cancellation database update has not been applied yet. The closeout is still pending.',
    );
  }
  if (!isStillAt(register.restaurantId)) return;
  patchSession({
    activeStaff: null,
    staffMenuOpen: true,
    staffLockAction: 'unlock',
    registerStatus: 'open',
    heldStage: null,
  });
}

export async function completeCloseoutReport(): Promise<void> {
  const register = requireRegister();
  const acknowledgement = callAtRegister('acknowledge_pos_closeout_report', register);
  await recheckingOnFailure(register.restaurantId, acknowledgement);
  // The open menu keeps a register whose PIN is switched off from opening the next day by itself.
  if (isStillAt(register.restaurantId)) patchSession({ staffMenuOpen: true, heldStage: null });
}
