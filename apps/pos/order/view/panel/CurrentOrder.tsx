import { memo, useLayoutEffect, useState } from 'react';
import { useStore } from '@/lib/useStore';
import { tableSessionTitle } from '@/tables/model/tableSession';
import { useTableSessions } from '@/tables/view/useTableSessions';
import type { Tab } from '@/tabs/model/tab';
import { posTabTitle } from '@/tabs/model/tabTitles';
import { useErrorToast } from '@/ui/notices/useErrorToast';
import { useScreenVisible } from '@/ui/screens/screenVisibility';
import { clearCustomerTab, publishCustomerTab } from '../../data/customerDisplayStore';
import { fireTicket } from '../../data/desk/fireAndVoid';
import type { OrderDesk } from '../../data/desk/orderDesk';
import type { ShownOrder } from '../../model/shownOrder';
import { type OrderDialogs, selectedLineIdOf } from '../dialogs/orderDialogs';
import { FireOrderPanel } from '../fire/FireOrderPanel';
import { OrderPanel } from './OrderPanel';
import type { PanelActions } from './panelProps';
import { usePanelStatus } from './usePanelStatus';

/** The ticket of a table whose guests order by QR code goes by the table, and says how far they have paid. */
function useQrTableTitle(restaurantId: string, tab: Tab | null): string | undefined {
  const { sessions, error } = useTableSessions(restaurantId, tab?.fulfillmentType === 'dine_in');
  useErrorToast(error, 'Table payment status unavailable');
  const session = tab && sessions?.find((each) => each.qr_tab_ids?.includes(tab.id));
  return tab && session?.qr_payment_status ? tableSessionTitle(session, posTabTitle(tab)) : undefined;
}

function useCustomerMirror(restaurantId: string, order: ShownOrder | null) {
  const [token] = useState({});
  const isVisible = useScreenVisible();
  useLayoutEffect(() => {
    if (isVisible) publishCustomerTab(token, order && { ...order, restaurantId });
    else clearCustomerTab(token);
  }, [token, isVisible, order, restaurantId]);
  useLayoutEffect(() => () => clearCustomerTab(token), [token]);
}

interface CurrentOrderProps {
  desk: OrderDesk;
  dialogs: OrderDialogs;
  actions: PanelActions;
}

/** The live page. It alone follows the order's lines, so that a tap redraws nothing around it. */
export const CurrentOrder = memo(function CurrentOrder({ desk, dialogs, actions }: CurrentOrderProps) {
  const restaurantId = desk.till.restaurant.id;
  const order = useStore(desk.state, (state) => state.shown);
  const { tab } = order;
  const status = usePanelStatus(desk);
  const title = useQrTableTitle(restaurantId, tab);
  const selectedTabItemId = useStore(dialogs, selectedLineIdOf);
  const isEditingDelivery = useStore(dialogs, (dialog) => dialog?.kind === 'delivery');
  const isFiring = useStore(dialogs.firePanel);
  useCustomerMirror(restaurantId, tab && !status.loading ? order : null);

  const firePanel = tab && isFiring && (
    <FireOrderPanel
      title={posTabTitle(tab)}
      busy={status.busy}
      onBack={() => dialogs.firePanel.set(false)}
      onFire={(options) => fireTicket(desk, options)}
    />
  );
  return (
    <OrderPanel
      order={order}
      status={status}
      actions={actions}
      title={tab || !status.loading ? title : ''}
      selectedTabItemId={selectedTabItemId}
      isEditingDelivery={isEditingDelivery}
      cover={firePanel}
    />
  );
});
