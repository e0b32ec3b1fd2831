import { dottedInitials, initialsOf, type TableFrame } from '@/floor/model/tables/tableFrames';
import type { TableSession } from './tableSession';

export const STAFF_CALL_COLOR = '#EF1919';
export const DRAFT_COLOR = '#D91520';
export const IN_PROGRESS_COLOR = '#FFCC00';
const WHITE = '#FFFFFF';

/** The badge colours that depend on the theme. */
export type BadgeColors = { occupiedColor: string; firedBackgroundColor: string; firedTextColor: string };

function statusColors({ staff_requested_at, label_status }: TableSession, colors: BadgeColors) {
  if (staff_requested_at) return { color: STAFF_CALL_COLOR, textColor: WHITE };
  if (label_status === 'fired')
    return { color: colors.firedBackgroundColor, textColor: colors.firedTextColor };
  if (label_status === 'draft') return { color: DRAFT_COLOR, textColor: WHITE };
  if (label_status === 'in_progress') return { color: IN_PROGRESS_COLOR, textColor: '#171717' };
  return { color: colors.occupiedColor, textColor: WHITE };
}

/** A session has one state, in force whatever the time. */
export function sessionFrame(session: TableSession, colors: BadgeColors): TableFrame {
  return {
    minute: -Infinity,
    status: 'occupied',
    label: '',
    initials: dottedInitials(session.reservation?.guest_name ?? ''),
    ...statusColors(session, colors),
  };
}

/** What joined tables show in place of their own labels. */
export function groupLabel({ joined_table_ids, display_name }: TableSession): string | undefined {
  return joined_table_ids.length > 0 && display_name ? display_name.replace(/\s*\/\s*/g, ' / ') : undefined;
}

/** On a QR guest's chair: "N.B" for two names, "NO" for one. */
export function qrGuestInitials(name: string): string {
  return (/\S\s+\S/.test(name) ? dottedInitials(name) : initialsOf(name)) || '?';
}
