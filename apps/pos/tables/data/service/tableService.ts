/*
 * Puts the state of the floor, the drawer and the table operations together into one service. A
 * single store is wrapped in `core` and handed to the drawer and the operations, so both read and
 * patch the same state, while callers get it typed as readable only. `start` has to be called for
 * the drawer to follow changes of room and the editor.
 */
import { createKeyedFlights } from '@/lib/singleFlight';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { showFailure } from '@/ui/notices/showNotices';
import { completeTableStaffRequest } from '../tableSessionApi';
import { initialService, type ServiceCore, type ServiceSetting, type ServiceState } from './serviceState';
import { createTableDrawer } from './tableDrawer';
import { createTableOperations } from './tableOperations';

/** What staff are doing on the floor during service. Every action keeps its identity. */
export function createTableService(setting: ServiceSetting) {
  const { plan, refresh } = setting;
  const state = createStore(initialService);
  const store: ReadableStore<ServiceState> = state;
  const core: ServiceCore = {
    ...setting,
    store: state,
    get: state.get,
    set: (patch) => patchStore(state, patch),
  };
  const drawer = createTableDrawer(core);
  const oncePerSession = createKeyedFlights<void>();

  // Reads the record at the time of the call, which keeps the marks of other sessions. Without a
  // time the mark becomes undefined, and the call no longer counts as answered.
  const markCall = (sessionId: string, requestedAt?: string) =>
    core.set({ answeredCalls: { ...state.get().answeredCalls, [sessionId]: requestedAt } });

  async function answerCall(sessionId: string, requestedAt: string) {
    // Marked before sending; a failure takes the mark back, and success leaves it.
    markCall(sessionId, requestedAt);
    try {
      await completeTableStaffRequest({ restaurantId: plan.restaurantId, sessionId }, requestedAt);
      refresh();
    } catch {
      markCall(sessionId);
      showFailure('Could not clear request', 'Please try again.');
    }
  }

  return {
    plan,
    store,
    drawer,
    refresh,
    ...createTableOperations(core, drawer),

    start: () =>
      storeEffect(
        plan.store,
        ({ roomId, editing }) => [roomId, editing],
        ({ editing }) => {
          // A table for a quick tab may be in another room, but nobody looks for one in the editor.
          if (editing) core.set({ selection: null });
          // This ends a join or a move but keeps the seating of a quick tab, so staff can change
          // rooms to find it a table.
          return void drawer.reset();
        },
      ),

    showFloor: () => core.set({ view: 'restaurant' }),
    showQuickTabs() {
      drawer.dismiss();
      core.set({ view: 'quickTabs', selection: null });
    },

    openWalkIn: (tableId: string | null, isTableChosen: boolean) =>
      core.set({ walkIn: { tableId, isTableChosen } }),
    closeWalkIn: () => core.set({ walkIn: null }),

    finishStaffCall: (sessionId: string, requestedAt: string) =>
      oncePerSession(sessionId, () => answerCall(sessionId, requestedAt)),
  };
}

export type TableService = ReturnType<typeof createTableService>;
