import { useEffect } from 'react';
import type { FloorTable } from '@/floor/model/floorRecords';
import { useErrorToast } from '@/ui/notices/useErrorToast';
import type { TableSession } from '../../model/tableSession';
import { SessionTicketList } from '../tickets/SessionTicketList';
import type { AvailabilityState } from '../useTableAvailability';
import { EmptyTable } from './EmptyTable';

interface TableDrawerContentProps {
  table: FloorTable;
  /** The open session that covers the table. */
  session: TableSession | undefined;
  availability: AvailabilityState;
  onNewWalkIn(): void;
  /** With a tab id, only that ticket is to move. */
  onMove(sessionId: string, tabId?: string): void;
  onEnded(): void;
  /** The session whose checkout has opened, and null once it has closed. */
  onCheckout(session: TableSession | null): void;
}

/** A seated table's tickets, or whether an empty one may take a walk-in. */
export function TableDrawerContent(props: TableDrawerContentProps) {
  const { table, session, availability, onCheckout } = props;
  useEffect(() => () => onCheckout(null), [onCheckout]);
  useErrorToast(availability.error, 'Table unavailable', true);

  if (!session) return <EmptyTable table={table} bookings={availability} onNewWalkIn={props.onNewWalkIn} />;
  return (
    <SessionTicketList
      key={session.id}
      sessionId={session.id}
      tableName={session.display_name ?? table.name}
      isQrTable={session.table.qr_ordering_enabled || !!session.qr_guests?.length}
      onMove={(tabId) => props.onMove(session.id, tabId)}
      onEnded={props.onEnded}
      onCheckoutChange={(isOpen) => onCheckout(isOpen ? session : null)}
    />
  );
}
