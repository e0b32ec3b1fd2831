/*
 * Carries out what staff do with whole tables: each operation is sent to the backend and then
 * shown on the floor. The `selection` in the shared state decides what a tap means, and
 * `selectServiceTable` passes the tap on to the matching operation. What is sent runs through
 * `exclusively`; after success the sessions are read again, the result is announced and the
 * selection it started from is cleared. Separation keeps its question in `separation` instead,
 * because it may first have to ask which table keeps the tickets.
 */
import { displayedRoom } from '@/floor/data/plan/floorPlanState';
import type { FloorTable } from '@/floor/model/floorRecords';
import { errorMessage } from '@/lib/errors';
import { runAlone } from '@/lib/store';
import { randomUuid } from '@/platform/ids';
import { openDraft } from '@/tabs/data/handOffs';
import type { Tab } from '@/tabs/model/tab';
import { showFailure, showNotices } from '@/ui/notices/showNotices';
import { sessionAtTable, tablesOfSession } from '../../model/tableSession';
import {
  assignQuickTabToTable,
  joinTables,
  loadSeparationOptions,
  moveSessionTicket,
  moveTableSession,
  separateTables,
} from '../seatingApi';
import type { ServiceCore, TableSelection } from './serviceState';
import type { TableDrawer } from './tableDrawer';

type Selection<Kind> = Extract<TableSelection, { kind: Kind }>;

/**
 * Looked up by the whole text of the refusal, so a message that differs in a single character gets
 * the general title in `moveToTable`.
 */
const MOVE_REFUSAL_TITLES = new Map([
  ['This table already has seated guests.', 'Table taken'],
  ['This table has a conflicting reservation.', 'Table reserved'],
  ['This table does not have enough seats.', 'Not enough seats'],
  ['Seat guests at the destination table before moving a ticket.', 'Table is empty'],
]);

const announce = (title: string, message: string) => showNotices([{ kind: 'success', title, message }]);
/**
 * Each change of the chosen tables draws a new request id, while a retry with the same tables
 * keeps the one it had.
 */
const joining = (tableIds: string[]): TableSelection => ({ kind: 'join', tableIds, requestId: randomUuid() });
const showSeparationFailure = (error: unknown) => showFailure('Could not separate tables', error);

/** Joining, separating and moving tables, and seating a quick tab. A failure leaves the choice open for another try. */
export function createTableOperations(core: ServiceCore, drawer: TableDrawer) {
  const { plan, registerId, staffId, sessions, refresh, get, set } = core;
  const { restaurantId } = plan;
  // Tables of the displayed room only, and none while no room is displayed.
  const roomTables = () => displayedRoom(plan.store.get())?.tables ?? [];

  const exclusively = (work: () => Promise<unknown>, onFailure: (error: unknown) => void) =>
    runAlone(core.store, work, onFailure);

  /** An answer that comes after its selection was left opens nothing. */
  function finishAt(selection: TableSelection, tableId?: string) {
    // Compares the object itself: a new selection of the same kind, made while this one was being
    // sent, stays as it is.
    if (get().selection !== selection) return;
    set({ selection: null });
    if (tableId) drawer.show(tableId);
  }

  function toggleJoined({ tableIds }: Selection<'join'>, tableId: string) {
    const session = sessionAtTable(sessions(), tableId);
    const group = session ? tablesOfSession(session) : [tableId];
    // Joined tables come and go together. With T4 chosen and T5/T6 sharing a session, a tap on T5
    // gives T4, T5 and T6, and a tap on T6 then leaves T4. The set drops tables chosen twice.
    const chosen = tableIds.includes(tableId)
      ? tableIds.filter((id) => !group.includes(id))
      : [...new Set([...tableIds, ...group])];
    set({ selection: joining(chosen) });
  }

  async function join(selection: Selection<'join'>) {
    const { tableIds, requestId } = selection;
    const joined = await joinTables(restaurantId, tableIds, { registerId, staffId, requestId });
    refresh();
    announce('Tables joined', joined.display_name ?? 'Tickets are now shared.');
    // The drawer opens at the first table of the displayed room that belongs to the joined
    // session; with none there, only the selection ends.
    finishAt(selection, roomTables().find(({ id }) => tablesOfSession(joined).includes(id))?.id);
  }

  async function finishSeparation(sessionId: string, table: { id: string; name: string }) {
    set({ separatingTableId: table.id });
    const kept = await separateTables({ restaurantId, sessionId }, table.id);
    refresh();
    set({ separation: null });
    drawer.show(table.id);
    announce('Tables separated', `Tickets on ${kept.display_name ?? table.name}.`);
  }

  async function beginSeparation() {
    const table = roomTables().find(({ id }) => id === plan.store.get().selectedId);
    const session = table && sessionAtTable(sessions(), table.id);
    // A table that is free or not joined to another has nothing to separate.
    if (!table || !session?.joined_table_ids.length) return;
    set({ selection: null });
    const { hasTickets, tables } = await loadSeparationOptions(restaurantId, session);
    // With no tickets there is nothing to ask, and the selected table keeps the session. This
    // already runs inside `exclusively`, so `finishSeparation` is called directly.
    if (hasTickets) set({ separation: { sessionId: session.id, tables } });
    else await finishSeparation(session.id, table);
  }

  function moveToTable(selection: Selection<'move'>, table: FloorTable) {
    const { sessionId, tabId } = selection;
    const session = { restaurantId, sessionId };
    return exclusively(
      async () => {
        await (tabId ? moveSessionTicket(session, tabId, table.id) : moveTableSession(session, table.id));
        refresh();
        announce(tabId ? 'Ticket moved' : 'Tab moved', `Moved to ${table.name}.`);
        finishAt(selection, table.id);
      },
      (error) => {
        const title = MOVE_REFUSAL_TITLES.get(errorMessage(error));
        const otherwise = tabId ? 'Could not move ticket' : 'Could not move tab';
        showFailure(title ?? otherwise, error, 'Could not move the table session.');
      },
    );
  }

  function seatQuickTab(selection: Selection<'seat'>, table: FloorTable) {
    const { tab, guests } = selection;
    return exclusively(
      async () => {
        const seated = await assignQuickTabToTable(restaurantId, tab.id, table.id, guests);
        // Must come before `finishAt`, which clears the selection that this line compares. No
        // table id is passed on, as the order screen comes up instead of the drawer.
        if (get().selection === selection) openDraft(seated);
        finishAt(selection);
        refresh();
        announce('Quick tab moved', '');
      },
      (error) => showFailure('Could not move quick tab', error, 'Try again.'),
    );
  }

  return {
    startJoin: () => set({ selection: joining([]) }),
    // Setting the phase to open keeps a drawer that was closing, as `finishClose` then does
    // nothing.
    startMove: (sessionId: string, tabId?: string) =>
      set({ selection: { kind: 'move', sessionId, tabId }, drawerPhase: 'open' }),

    startSeating(tab: Tab) {
      drawer.dismiss();
      set({ view: 'restaurant', selection: { kind: 'seat', tab, guests: tab.guestCount } });
    },

    setGuests(guests: number) {
      const { selection } = get();
      if (selection?.kind === 'seat') set({ selection: { ...selection, guests } });
    },

    endSelection: () => set({ selection: null }),

    /** A tap on a table or, with an empty id, on the bare floor. */
    selectServiceTable(tableId: string) {
      const { selection, busy } = get();
      const table = roomTables().find(({ id }) => id === tableId);
      // Without a selection, an id that is not in the displayed room closes the drawer. During
      // one, such a tap is ignored, so missing a table does not lose the choice.
      if (!selection) return table ? drawer.openOnTap(tableId) : drawer.requestClose();
      if (!table || busy) return;
      if (selection.kind === 'join') toggleJoined(selection, tableId);
      else if (selection.kind === 'move') void moveToTable(selection, table);
      else void seatQuickTab(selection, table);
    },

    async confirmJoin() {
      const { selection } = get();
      if (selection?.kind !== 'join' || selection.tableIds.length < 2) return;
      await exclusively(
        () => join(selection),
        (error) => showFailure('Could not join tables', error),
      );
    },

    beginSeparation: () => exclusively(beginSeparation, showSeparationFailure),

    async chooseSeparationTable(tableId: string) {
      const { separation } = get();
      const table = separation?.tables.find(({ id }) => id === tableId);
      if (separation && table)
        await exclusively(() => finishSeparation(separation.sessionId, table), showSeparationFailure);
    },

    cancelSeparation() {
      if (!get().busy) set({ separation: null });
    },
  };
}
