import { displayedRoom } from '@/floor/data/plan/floorPlanState';
import { type FloorRoom, findTable } from '@/floor/model/floorRecords';
import { overlayReservations } from '@/reservations/data/journal/journalRegistry';
import type { Booking } from '@/reservations/model/booking';
import { createHandOff } from '@/session/data/handOff';
import { type TableOpenRequest, tableToOpen, type WalkInRequest, walkInRequest } from '@/tabs/data/handOffs';
import { showFailure, showNotices } from '@/ui/notices/showNotices';
import type { TableService } from './tableService';

/** A walk-in whose table the floor opens once the backend has accepted the booking. */
export const walkInToFollow = createHandOff<{ booking: Booking }>();

export function followWalkIn(booking: Booking): void {
  if (booking.status === 'waitlist') walkInToFollow.clear();
  else walkInToFollow.leave({ booking });
}

/**
 * What brings staff to a table without a tap: another screen's request, a walk-in, or coming back to the floor.
 * Each step does what it can now, and is called again as the editor closes and the room loads.
 */
export function createFloorArrivals(service: TableService) {
  const { plan, drawer } = service;
  let lastTable: TableOpenRequest | null = null;
  let isReturning = false;
  let announcedWalkIn = '';

  /** The room, once it is the one shown in service. */
  function reach(roomId: string): FloorRoom | null {
    const state = plan.store.get();
    if (state.editing) plan.editor.leave();
    else if (state.roomId !== roomId) void plan.selectRoom(roomId);
    else if (!state.loading) return displayedRoom(state);
    return null;
  }

  function openRequested({ roomId, tableId }: TableOpenRequest) {
    service.endSelection();
    service.showFloor();
    const room = reach(roomId);
    if (!room) return;
    if (findTable(room, tableId)) drawer.show(tableId);
    else showFailure('Table unavailable', 'Table is no longer available.');
    tableToOpen.clear();
  }

  function startWalkIn({ tab }: WalkInRequest) {
    if (plan.store.get().editing) plan.editor.leave();
    walkInRequest.clear();
    if (tab) return service.startSeating(tab);
    const tableId = service.store.get().drawerTableId || plan.store.get().selectedId;
    service.endSelection();
    service.showFloor();
    drawer.dismiss();
    service.openWalkIn(tableId || null, false);
  }

  function follow(saved: Booking) {
    const key = saved.pos_request_id || saved.id;
    const booking = overlayReservations(plan.restaurantId, [saved]).find(
      ({ id, pos_request_id }) => id === saved.id || pos_request_id === key,
    );
    if (!booking?.table_id || !booking.room_id || booking.sync_state) return;
    // It may have waited for hours, and must not throw anyone out of the editor or a checkout.
    if (plan.store.get().editing || service.store.get().payingSession) return;
    // Or this and the last table would take turns at loading their rooms.
    isReturning = false;
    service.showFloor();
    if (!reach(booking.room_id)) return;
    drawer.show(booking.table_id);
    service.refresh();
    walkInToFollow.clear();
    if (booking.status !== 'seated' || key === announcedWalkIn) return;
    announcedWalkIn = key;
    const message = [booking.guest_name, booking.table_name, booking.room_name].join(' · ');
    showNotices([{ kind: 'success', title: 'Walk-in arrived', message }]);
  }

  function reopenLastTable() {
    const { rooms, editing } = plan.store.get();
    if (editing) return;
    if (lastTable && rooms.some(({ id }) => id === lastTable?.roomId)) {
      const room = reach(lastTable.roomId);
      if (!room && plan.store.get().loading) return;
      if (room && findTable(room, lastTable.tableId)) drawer.show(lastTable.tableId);
      else lastTable = null;
    }
    isReturning = false;
  }

  return {
    leave() {
      isReturning = true;
      // Or the next tap on a table, to open it, would still seat a quick tab there.
      service.endSelection();
      drawer.hide();
    },

    advance(table: TableOpenRequest | null, walkIn: WalkInRequest | null, followed: Booking | undefined) {
      if (table || walkIn || service.store.get().selection?.kind === 'seat') isReturning = false;
      if (table) openRequested(table);
      else if (walkIn) startWalkIn(walkIn);
      else if (followed) follow(followed);

      if (isReturning) return reopenLastTable();
      const tableId = service.store.get().drawerTableId;
      if (tableId) lastTable = { roomId: plan.store.get().roomId, tableId };
    },
  };
}
