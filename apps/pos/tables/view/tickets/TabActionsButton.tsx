import { DotsThreeCircleIcon } from 'phosphor-react-native/src/icons/DotsThreeCircle';
import { useState } from 'react';
import type { SessionTicket } from '../../model/sessionTicket';
import { ServiceButton } from '../ServiceButton';
import { TabActionsModal } from '../TabActionsModal';
import { type TicketActions, WHOLE_TAB } from './useTicketActions';

interface TabActionsButtonProps {
  actions: TicketActions;
  /** Null until they have been loaded. */
  tickets: SessionTicket[] | null;
  isQrTable: boolean;
  isBeingPaid: boolean;
  onMove(): void;
}

export function TabActionsButton({
  actions,
  tickets,
  isQrTable,
  isBeingPaid,
  onMove,
}: TabActionsButtonProps) {
  /** While the menu is open: the tickets that staff chose to act on. Another till may add to them behind it. */
  const [chosen, setChosen] = useState<{ tickets: SessionTicket[] | null } | null>(null);
  const { ending, creating, print } = actions;
  const isPrinting = print.target !== null;
  return (
    <>
      <ServiceButton
        subtle
        label="Actions"
        icon={DotsThreeCircleIcon}
        busy={ending || print.target === WHOLE_TAB}
        disabled={isPrinting || creating}
        onPress={() => setChosen({ tickets })}
      />
      {chosen && (
        <TabActionsModal
          visible
          onClose={() => setChosen(null)}
          onPrint={() => print.start(WHOLE_TAB)}
          printDisabled={isPrinting || !tickets?.length}
          onMove={onMove}
          onClear={isQrTable ? actions.clearTable : undefined}
          clearDisabled={ending || isBeingPaid}
          onVoid={(reason) => actions.voidSession(chosen.tickets, reason)}
          voidDisabled={ending || isBeingPaid}
        />
      )}
    </>
  );
}
