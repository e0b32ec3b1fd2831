import type { TableSession } from '../../model/tableSession';
import type { ServiceCore } from './serviceState';

/** Opening and closing the drawer, and the table selected with it. */
export function createTableDrawer({ plan, get, set }: ServiceCore) {
  /** Joining and moving end with the drawer; seating a quick tab never had one. */
  function endJoinOrMove() {
    if (get().selection?.kind !== 'seat') set({ selection: null });
  }

  function dismiss() {
    plan.select('');
    set({ drawerPhase: 'away', drawerTableId: '' });
  }

  /** Does nothing when a table has been opened since the close began. */
  function finishClose() {
    if (get().drawerPhase === 'closing') dismiss();
  }

  return {
    dismiss,
    finishClose,

    openOnTap(tableId: string) {
      const { drawerPhase, slidesIn, openRequest } = get();
      plan.select(tableId);
      set({
        drawerPhase: 'open',
        drawerTableId: tableId,
        slidesIn: slidesIn || drawerPhase === 'away',
        openRequest: openRequest + 1,
      });
    },

    /** Shows a table at once, without sliding in. */
    show(tableId: string) {
      plan.select(tableId);
      set({ drawerPhase: 'open', drawerTableId: tableId, slidesIn: false, view: 'restaurant' });
    },

    holdForCheckout: (payingSession: TableSession | null) => set({ payingSession }),

    requestClose() {
      endJoinOrMove();
      plan.select('');
      if (get().drawerPhase === 'open') set({ drawerPhase: 'closing' });
    },

    /** Another room, or the same one after the editor, begins with an empty drawer. */
    reset() {
      endJoinOrMove();
      set({ drawerPhase: 'open', drawerTableId: '', slidesIn: false });
    },

    hide() {
      finishClose();
      set({ slidesIn: false });
    },
  };
}

export type TableDrawer = ReturnType<typeof createTableDrawer>;
