import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import { FLOOR_MODES, type FloorPlanMode, type MainScreenId } from '../model/mainScreens';

export interface Navigation {
  screen: MainScreenId;
  /** The mode of the floor screen that was chosen last. */
  floorMode: FloorPlanMode;
}

const store = createStore<Navigation>({ screen: 'restaurant', floorMode: 'reservation' });

/** The chosen main screen. It outlives the shell, so the next staff member starts where the last one left off. */
export const navigation: ReadableStore<Navigation> = store;

export function showScreen(screen: MainScreenId): void {
  patchStore(store, { screen, floorMode: FLOOR_MODES[screen] ?? store.get().floorMode });
}
