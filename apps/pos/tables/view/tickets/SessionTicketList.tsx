import { ArrowClockwiseIcon } from 'phosphor-react-native/src/icons/ArrowClockwise';
import { ReceiptIcon } from 'phosphor-react-native/src/icons/Receipt';
import { WineIcon } from 'phosphor-react-native/src/icons/Wine';
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from '@/lib/useStore';
import { openLinkOut, openUnpaidCheckout, unpaidOrderToCollect } from '@/payments/data/unpaidHandOff';
import { DragScrollView } from '@/platform/scrolling';
import { useTill } from '@/session/view/useTill';
import { LoadingIndicator } from '@/ui/LoadingIndicator';
import { layout } from '@/ui/layout';
import { useErrorToast } from '@/ui/notices/useErrorToast';
import { useVisibleEffect } from '@/ui/screens/screenEffects';
import { useTheme } from '@/ui/theme/useTheme';
import { createSessionTickets } from '../../data/sessionTickets';
import { isPayable, type SessionTicket } from '../../model/sessionTicket';
import { TableBillFooter } from '../bill/TableBillFooter';
import { TableCheckout } from '../bill/TableCheckout';
import { DrawerMessage } from '../drawer/DrawerMessage';
import { TicketButton } from '../TicketButton';
import { SessionTicketCard } from './SessionTicketCard';
import { TabActionsButton } from './TabActionsButton';
import { useTicketActions } from './useTicketActions';

interface SessionTicketListProps {
  /** Read once: key the list by it. */
  sessionId: string;
  tableName: string;
  /** Offers "Clear table". */
  isQrTable: boolean;
  /** With a tab id, only that ticket is to move. */
  onMove(tabId?: string): void;
  /** The session may be over: it has been voided, cleared or through a checkout. */
  onEnded(): void;
  onCheckoutChange(isOpen: boolean): void;
}

// Keyed by its tab, so that a draft keeps its card when it is fired.
const keyOf = (ticket: SessionTicket) => ticket.pos_tab_id ?? ticket.id;

function EmptyTab({ children }: { children: ReactNode }) {
  const { colors } = useTheme();
  return (
    <DrawerMessage
      icon={<WineIcon size={26} color={colors.iconColor} />}
      title="Tab is empty"
      text="This is where you'll see the tickets belonging to this table."
    >
      <View style={[layout.row, styles.emptyButtons]}>{children}</View>
    </DrawerMessage>
  );
}

export function SessionTicketList(props: SessionTicketListProps) {
  const { sessionId, tableName, isQrTable, onMove, onEnded } = props;
  const restaurantId = useTill().restaurant.id;
  const [list] = useState(() => createSessionTickets({ restaurantId, sessionId }));
  const { tickets, error } = useStore(list.store);
  const [isPaying, setIsPaying] = useState(false);
  const isPayingTicket = useStore(unpaidOrderToCollect) !== null;
  const isBeingPaid = isPaying || isPayingTicket;
  const actions = useTicketActions(list, { tableName, onEnded });

  useVisibleEffect(() => list.watch(), [list]);
  // A ticket's own checkout is shown by the app's shell; its closing reads the list again.
  useVisibleEffect(() => (isPayingTicket ? list.retry : undefined), [list, isPayingTicket]);
  useErrorToast(error, 'Ticket unavailable');

  function openCheckout() {
    unpaidOrderToCollect.clear();
    // A second link for the table's only ticket would be ignored for the first.
    const [ticket, ...others] = tickets?.filter(isPayable) ?? [];
    if (others.length === 0 && openLinkOut(ticket?.pos_tab_id)) return;
    setIsPaying(true);
    props.onCheckoutChange(true);
  }

  function closeCheckout() {
    setIsPaying(false);
    props.onCheckoutChange(false);
    list.retry();
    onEnded();
  }

  if (!tickets && !error) return <LoadingIndicator style={layout.fill} />;

  const isEmpty = tickets?.length === 0;
  const newTicket = { busy: actions.creating, onPress: actions.createTicket };
  const actionsButton = (
    <TabActionsButton
      tableName={tableName}
      actions={actions}
      tickets={tickets}
      isQrTable={isQrTable}
      isBeingPaid={isBeingPaid}
      onMove={() => onMove()}
    />
  );

  return (
    <>
      <DragScrollView showsVerticalScrollIndicator={false} contentContainerStyle={styles.column}>
        {!!error && (
          <View style={styles.buttons}>
            <TicketButton label="Retry" icon={ArrowClockwiseIcon} onPress={list.retry} />
          </View>
        )}
        <View style={styles.cards}>
          {tickets?.map((ticket) => (
            <SessionTicketCard
              key={keyOf(ticket)}
              ticket={ticket}
              tableName={tableName}
              actions={actions}
              onMove={onMove}
              onPay={() => openUnpaidCheckout({ orderId: ticket.id }, ticket.pos_tab_id)}
            />
          ))}
        </View>
        {isEmpty ? (
          <EmptyTab>
            <TicketButton label="Open ticket" {...newTicket} />
            {actionsButton}
          </EmptyTab>
        ) : (
          <View style={styles.buttons}>
            {tickets && <TicketButton subtle label="New ticket" icon={ReceiptIcon} {...newTicket} />}
            {actionsButton}
          </View>
        )}
      </DragScrollView>
      {!isEmpty && (
        // A new ticket comes up by itself. It must not take the place of what staff open here meanwhile.
        <TableBillFooter
          list={list}
          busy={isPaying}
          disabled={actions.creating || actions.ending}
          onPay={openCheckout}
        />
      )}
      {isPaying && <TableCheckout sessionId={sessionId} tableName={tableName} onClose={closeCheckout} />}
    </>
  );
}

const styles = StyleSheet.create({
  column: { flexGrow: 1, paddingTop: 10 },
  cards: { paddingHorizontal: 10 },
  buttons: { gap: 7, paddingHorizontal: 10, paddingBottom: 10 },
  emptyButtons: { gap: 8 },
});
