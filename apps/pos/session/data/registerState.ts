import { keepTrying } from '@/backend/keepTrying';
import { createLatestRequest } from '@/lib/latestRequest';
import { controlSumStageOf } from '../model/authState';
import { readRegisterState } from './registerApi';
import { isStillAt, patchSession, session } from './sessionStore';

/** Enough to learn what became of the day, and no wait for staff whose network is silent. */
const RECHECK_LIMIT_MS = 3_000;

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

/** Reads the state of the day until it is known, or the returned function is called. `onTried` hears of each try. */
export function loadRegisterState(restaurantId: string, onTried?: () => void): () => void {
  const signal = reads.begin();
  keepTrying(
    () => read(restaurantId, signal).finally(onTried),
    signal,
    (error) => {
      console.error('Could not load POS register state', error);
      // Until it is known the day counts as closed, so that staff can still unlock.
      if (session.get().registerStatus === 'loading') patchSession({ registerStatus: 'closed' });
    },
  );
  return reads.cancel;
}

/**
 * For a call that moves the day on. When it fails, it may have been carried out, or overtaken by another register. So the day
 * is looked up first: a screen that it has left behind has gone by the time that the failure is told there.
 */
export async function recheckingOnFailure<Result>(restaurantId: string, call: Promise<Result>) {
  try {
    return await call;
  } catch (error) {
    if (isStillAt(restaurantId))
      await new Promise<void>((goOn) => {
        loadRegisterState(restaurantId, goOn);
        setTimeout(goOn, RECHECK_LIMIT_MS);
      });
    throw error;
  }
}
