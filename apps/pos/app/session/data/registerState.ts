import { keepTrying } from '@/app/backend/keepTrying';
import { createLatestRequest } from '@/lib/latestRequest';
import { controlSumStageOf } from '../model/authState';
import { readRegisterState } from './registerApi';
import { isStillAt, patchSession, session } from './sessionStore';

const reads = createLatestRequest();

async function read(restaurantId: string, signal: AbortSignal) {
  const before = session.get();
  const state = await readRegisterState(restaurantId);
  if (signal.aborted) return;
  const { heldStage, registerStatus } = session.get();
  if (heldStage !== before.heldStage || registerStatus !== before.registerStatus) {
    // An action has been answered meanwhile, and knows better.
    return patchSession({ locationCurrency: state.locationCurrency });
  }

  patchSession(state);
  if (controlSumStageOf(session.get())) patchSession({ activeStaff: null, staffLockAction: 'unlock' });
}

/** Reads the state of the day until it is known, or the returned function is called. */
export function loadRegisterState(restaurantId: string): () => void {
  const signal = reads.begin();
  keepTrying(
    () => read(restaurantId, signal),
    signal,
    (error) => {
      console.error('Could not load POS register state', error);
      // Until it is known the day counts as closed, so that staff can still unlock.
      if (session.get().registerStatus === 'loading') patchSession({ registerStatus: 'closed' });
    },
  );
  return reads.cancel;
}

/** For a call that moves the day on. When it fails, it may have been carried out, or overtaken by another register. */
export function recheckingOnFailure<Result>(restaurantId: string, call: Promise<Result>): Promise<Result> {
  return call.catch((error: unknown) => {
    if (isStillAt(restaurantId)) loadRegisterState(restaurantId);
    throw error;
  });
}
