import { DotsThreeCircleIcon } from 'phosphor-react-native/src/icons/DotsThreeCircle';
import { useState } from 'react';
import { ServiceButton } from '../ServiceButton';
import { TabActionsModal } from '../TabActionsModal';
import { type TicketActions, WHOLE_TAB } from './useTicketActions';

interface TabActionsButtonProps {
  actions: TicketActions;
  hasTickets: boolean;
  isQrTable: boolean;
  isBeingPaid: boolean;
  onMove(): void;
}

export function TabActionsButton({
  actions,
  hasTickets,
  isQrTable,
  isBeingPaid,
  onMove,
}: TabActionsButtonProps) {
  const [isOpen, setIsOpen] = useState(false);
  const { ending, creating, print } = actions;
  const isPrinting = print.target !== null;
  return (
    <>
      <ServiceButton
        subtle
        label="Actions"
        icon={DotsThreeCircleIcon}
        busy={ending || print.target === WHOLE_TAB}
        disabled={isPrinting}
        onPress={() => setIsOpen(true)}
      />
      {isOpen && (
        <TabActionsModal
          visible
          onClose={() => setIsOpen(false)}
          onPrint={() => print.start(WHOLE_TAB)}
          printDisabled={isPrinting || !hasTickets}
          onMove={onMove}
          onClear={isQrTable ? actions.clearTable : undefined}
          clearDisabled={ending || creating || isBeingPaid}
          onVoid={actions.voidSession}
          voidDisabled={ending || isBeingPaid}
        />
      )}
    </>
  );
}
