/*
 * Decides which actions a booking's menu offers, and in what order. The entries about viewing and
 * the table come first, and those that depend on the status follow. The entries hold callbacks
 * from `DetailActions`, so building a menu changes nothing until one is pressed.
 */
import { type Booking, type BookingStatus, isAssignable, isClosed } from '../booking';

/** What staff can ask of the booking on show. */
export interface DetailActions {
  onDetails(): void;
  onChangeStatus(): void;
  onGuest(): void;
  onAssign(): void;
  onUnassign(): void;
  onRunningLate(): void;
  onStatus(status: BookingStatus): void;
  onSeat(): void;
  onReschedule(): void;
}

/**
 * A disabled action stays in the menu, so whoever looks for what can be done must filter it out.
 */
interface MenuAction {
  label: string;
  onPress(): void;
  disabled?: boolean;
  selected?: boolean;
}

export const tableActionLabel = ({ table_id }: Booking) => (table_id ? 'Change table' : 'Assign table');

/** Guests who have sat down can no longer cancel. */
export function endingOf({ status }: Booking): { label: string; status: BookingStatus } {
  return status === 'seated'
    ? { label: 'Void reservation', status: 'voided' }
    : { label: 'Cancel reservation', status: 'cancelled' };
}

function statusActions(row: Booking, actions: DetailActions): MenuAction[] {
  // A closed booking keeps the general entries but gets no change of status.
  if (isClosed(row)) return [];
  const change = (label: string, status: BookingStatus) => ({
    label,
    onPress: () => actions.onStatus(status),
  });
  const confirm = change('Confirm reservation', 'confirmed');
  const { label, status } = endingOf(row);
  const end = change(label, status);

  switch (row.status) {
    case 'pending':
      return [confirm, change('Decline reservation', 'declined'), end];
    case 'confirmed':
      // Arrival goes through `onSeat`, not `onStatus`, and is disabled until the booking has a
      // table to seat the party at.
      return [
        change('Undo confirmation', 'pending'),
        {
          label: row.running_late ? 'Clear running late' : 'Running late',
          selected: row.running_late,
          onPress: actions.onRunningLate,
        },
        { label: 'Guest arrived', disabled: !row.table_id, onPress: actions.onSeat },
        change('No-show', 'no-show'),
        { label: 'Reschedule', onPress: actions.onReschedule },
        end,
      ];
    case 'seated':
      return [change('Undo arrival', 'confirmed'), end];
    // Other statuses that are not closed, such as a no-show, can be confirmed again or ended.
    default:
      return [confirm, end];
  }
}

export function bookingMenu(row: Booking, actions: DetailActions): MenuAction[] {
  // A seated party can be given another table but not be left without one.
  const mayUnassign = row.table_id && row.status !== 'seated';
  return [
    { label: 'View reservation', onPress: actions.onDetails },
    { label: 'Guest profile', onPress: actions.onGuest },
    { label: tableActionLabel(row), disabled: !isAssignable(row), onPress: actions.onAssign },
    ...(mayUnassign ? [{ label: 'Unassign table', onPress: actions.onUnassign }] : []),
    ...statusActions(row, actions),
  ];
}
