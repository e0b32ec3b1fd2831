import { keepTrying } from '@/backend/keepTrying';
import { reuseJsonSnapshot } from '@/lib/json';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { keyValue } from '@/platform/keyValue';
import { onDataRefresh } from '@/session/data/dataRefresh';
import { nightOf } from '../../model/availability/serviceHours';
import type { ReservationExperience } from '../../model/experience';
import { restaurantNow, withoutSeconds } from '../../model/reservationTime';
import { loadService } from '../reservationService';
import { reportFailure, type Workspace } from './workspace';
import { chosenExperience, isEngaged, NO_TABLE_CHOICE } from './workspaceState';

const lastExperienceKey = (restaurantId: string) => `korvel:reservations:last-experience:${restaurantId}`;

function showExperience({ store, set }: Workspace, experienceId: string) {
  if (experienceId !== store.get().experienceId)
    set({ experienceId, selectedTableId: '', ...NO_TABLE_CHOICE });
}

export function chooseExperience(workspace: Workspace, experienceId: string): void {
  showExperience(workspace, experienceId);
  keyValue.setItem(lastExperienceKey(workspace.restaurantId), experienceId).catch(() => {});
}

/** Shows the start of its service: after midnight, of the one that is still under way. */
export function goToExperience(workspace: Workspace, experience: ReservationExperience): void {
  const { cursorDate, cursorTime } = workspace.store.get();
  const date = nightOf({ date: cursorDate, time: cursorTime }, experience);
  chooseExperience(workspace, experience.id);
  workspace.moveCursor({ date, time: withoutSeconds(experience.service_start) });
}

async function loadSettings(workspace: Workspace, signal: AbortSignal, noFallback: boolean) {
  const { restaurantId, store, set } = workspace;
  const [service, storedId] = await Promise.all([
    loadService(restaurantId, signal, noFallback),
    keyValue.getItem(lastExperienceKey(restaurantId)).catch(() => null),
  ]);
  if (signal.aborted) return;
  const { anchorDate, experienceId } = store.get();
  const activeIds = service.experiences.filter(({ active }) => active).map(({ id }) => id);
  const preferredId = [experienceId, storedId].find((id) => id && activeIds.includes(id));
  set({ service: reuseJsonSnapshot(store.get().service, service) });
  showExperience(workspace, preferredId ?? activeIds[0] ?? '');

  // Only the first load sets the clock: later ones leave the cursor wherever staff have put it.
  if (anchorDate) return;
  const now = restaurantNow(service.timezone);
  workspace.moveCursor(now);
  set({ anchorDate: now.date, anchorTime: now.time, tonight: now.date });
}

/** Loads the experiences, tables and time zone now, and again when staff refresh a changed schedule. */
export function loadReservationService(workspace: Workspace): Unsubscribe {
  const life = new AbortController();
  let hasReported = false;
  keepTrying(
    () => loadSettings(workspace, life.signal, false),
    life.signal,
    (error) => {
      if (!hasReported) reportFailure(error);
      hasReported = true;
    },
  );
  const unregister = onDataRefresh(workspace.restaurantId, 'reservations', () =>
    loadSettings(workspace, life.signal, true).catch((error: unknown) => {
      if (life.signal.aborted) return;
      reportFailure(error);
      throw error;
    }),
  );
  return joined([() => life.abort(), unregister]);
}

export function goToToday({ store, goToDate }: Workspace): void {
  const { date, time } = restaurantNow(store.get().service.timezone);
  goToDate(date, time);
}

/**
 * A tablet that is left on goes on to the new day, once the last service has closed. Staff who have turned to another
 * day stay there, and those who are in the middle of something go on afterwards.
 */
export function leaveLastNight(workspace: Workspace): void {
  const { store, set, cursor } = workspace;
  const state = store.get();
  const { service, tonight: lastNight, anchorDate } = state;
  const now = restaurantNow(service.timezone);
  const nights = service.experiences.map((experience) => nightOf(now, experience));
  const tonight = nights.find((night) => night < now.date) ?? now.date;
  if (!anchorDate || tonight === lastNight || isEngaged(state)) return;
  const shown = nightOf(cursor.get(), chosenExperience(state));
  set({ tonight });
  if (shown >= lastNight && shown < tonight) goToToday(workspace);
}
