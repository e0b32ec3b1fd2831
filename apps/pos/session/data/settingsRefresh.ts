import { foregroundTask } from '@/backend/foregroundTask';
import { readWithDeadline } from '@/backend/readWithDeadline';
import { errorMessage } from '@/lib/errors';
import type { Unsubscribe } from '@/lib/listeners';
import { storeEffect } from '@/lib/storeEffect';
import { afterPaint } from '@/platform/afterPaint';
import { tellOfProblem } from '@/ui/notices/recurringProblems';
import type { PosRegister } from '../model/register';
import { readSwitch } from './registerApi';
import { patchSession, session } from './sessionStore';

const PAUSE_MS = 10_000;

async function refreshSettings(register: PosRegister, stopped: AbortSignal) {
  const location = { p_restaurant_id: register.restaurantId };
  const [pinDisabled, teamEnabled, reservationsEnabled] = await readWithDeadline((signal) => {
    // A switch that could not be read keeps its value.
    const read = (name: string, params: object) => readSwitch(name, params, signal).catch(() => null);
    return Promise.all([
      read('pos_pin_setting', { p_register_id: register.id }),
      read('restaurant_team_setting', location),
      read('restaurant_reservations_product_setting', location),
    ]);
  }, stopped);
  if (stopped.aborted) return;

  const pinChanged = pinDisabled !== null && pinDisabled !== session.get().pinDisabled;
  patchSession({
    ...(reservationsEnabled !== null && { reservationsEnabled }),
    ...(teamEnabled !== null && { teamEnabled }),
    ...(pinChanged && { pinDisabled, staffMenuOpen: false, activeStaff: null }),
  });
}

function keepRefreshing(register: PosRegister): Unsubscribe {
  const task = foregroundTask(async (stopped) => {
    try {
      await refreshSettings(register, stopped);
    } catch (error) {
      const message = errorMessage(error, 'Settings could not be refreshed. Retrying automatically.');
      if (!stopped.aborted) tellOfProblem('Settings refresh', message, { background: true });
    }
  }, PAUSE_MS);
  // The register's arrival brings up the first screen, which is drawn before three more requests are made.
  void afterPaint().then(task.start);
  return task.stop;
}

/** Follows the three switches that the owner sets in the back office. */
export function followSettings(): Unsubscribe {
  return storeEffect(
    session,
    ({ activeRegister }) => [activeRegister],
    ({ activeRegister }) => (activeRegister ? keepRefreshing(activeRegister) : undefined),
  );
}
