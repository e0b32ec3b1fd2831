import { openCheckout } from '../../data/desk/checkout';
import { isDeskIdle } from '../../data/desk/deskState';
import { moveQuickTab } from '../../data/desk/newOrders';
import type { OrderDesk } from '../../data/desk/orderDesk';
import { editOrder } from '../../data/desk/orderEdits';
import { changeGuestCount, openTicketTable } from '../../data/desk/tabDetails';
import type { OrderDialogs } from '../dialogs/orderDialogs';
import type { PanelActions } from './panelProps';

/** What each button of the order panel does. */
export function panelActionsOf(desk: OrderDesk, dialogs: OrderDialogs): PanelActions {
  return {
    onNewTab: () => dialogs.set({ kind: 'newTab' }),
    onChangeOrderType: () => dialogs.set({ kind: 'convert' }),
    onVoidTab: () => isDeskIdle(desk.state.get()) && dialogs.set({ kind: 'void' }),
    onTicketsPress: () => openTicketTable(desk),
    onGuestCountChange: (count) => changeGuestCount(desk, count),
    onEditDelivery: () => dialogs.set({ kind: 'delivery' }),
    onLinePress: (line) => dialogs.set({ kind: 'lineMenu', lineId: line.id }),
    onErrorDismiss: () => desk.update({ error: '' }),
    onNotePress: () => dialogs.set({ kind: 'note' }),
    onNoteClear: () => editOrder(desk, { note: '' }),
    onDiscountPress: () => dialogs.set({ kind: 'tabDiscount' }),
    onDiscountClear: () => editOrder(desk, { discount: null }),
    onDeliveryFeePress: () => editOrder(desk, { deliveryFeeRemoved: false }),
    onDeliveryFeeClear: () => editOrder(desk, { deliveryFeeRemoved: true }),
    onServiceChargePress: () => editOrder(desk, { serviceChargeRemoved: false }),
    onServiceChargeClear: () => editOrder(desk, { serviceChargeRemoved: true }),
    onMoveQuickTab: () => moveQuickTab(desk),
    onFireOrder: () => dialogs.firePanel.set(true),
    onCheckoutPress: () => openCheckout(desk),
  };
}
