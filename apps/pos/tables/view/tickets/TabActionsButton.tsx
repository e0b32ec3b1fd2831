import { DotsThreeCircleIcon } from 'phosphor-react-native/src/icons/DotsThreeCircle';
import { useState } from 'react';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { type SessionTicket, unpaidTotal } from '../../model/sessionTicket';
import { TabActionsModal } from '../TabActionsModal';
import { TicketButton } from '../TicketButton';
import { type TicketActions, WHOLE_TAB } from './useTicketActions';

interface TabActionsButtonProps {
  tableName: string;
  actions: TicketActions;
  /** Null until they have been loaded. */
  tickets: SessionTicket[] | null;
  isQrTable: boolean;
  isBeingPaid: boolean;
  onMove(): void;
}

/** "T5 · 3 tickets · £84.00" */
const scopeOf = (tableName: string, tickets: SessionTicket[]) =>
  [
    tableName,
    `${tickets.length} ${tickets.length === 1 ? 'ticket' : 'tickets'}`,
    formatMinorCurrency(unpaidTotal(tickets), tickets[0]?.currency),
  ].join(' · ');

export function TabActionsButton({
  tableName,
  actions,
  tickets,
  isQrTable,
  isBeingPaid,
  onMove,
}: TabActionsButtonProps) {
  const [isOpen, setIsOpen] = useState(false);
  const { ending, creating, print } = actions;
  const isPrinting = print.target !== null;
  return (
    <>
      <TicketButton
        subtle
        label="Actions"
        icon={DotsThreeCircleIcon}
        busy={ending || print.target === WHOLE_TAB}
        disabled={isPrinting || creating}
        onPress={() => setIsOpen(true)}
      />
      {isOpen && (
        <TabActionsModal
          visible
          title={tickets?.length ? scopeOf(tableName, tickets) : undefined}
          onClose={() => setIsOpen(false)}
          onPrint={() => print.start(WHOLE_TAB)}
          printDisabled={isPrinting || !tickets?.length}
          onMove={onMove}
          onClear={isQrTable ? actions.clearTable : undefined}
          clearDisabled={ending || isBeingPaid}
          onVoid={actions.voidSession}
          voidDisabled={ending || isBeingPaid}
        />
      )}
    </>
  );
}
