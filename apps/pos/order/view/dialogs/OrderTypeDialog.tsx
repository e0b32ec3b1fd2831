import { CreateTabModal } from '@/delivery/view/new-tab/CreateTabModal';
import { useStore } from '@/lib/useStore';
import { isTableTicket } from '@/tabs/model/tab';
import { convertOrder } from '../../data/desk/newOrders';
import { createOrder } from '../../data/desk/switchingOrders';
import { editDelivery } from '../../data/desk/tabDetails';
import type { DialogProps } from './dialogProps';

/** The one modal that opens a tab, changes its type or edits its delivery. */
export function OrderTypeDialog({
  desk,
  currency,
  onClose,
  kind,
}: DialogProps & { kind: 'newTab' | 'convert' | 'delivery' }) {
  const tab = useStore(desk.state, (state) => state.order.tab);
  const restaurantCountryCode = useStore(desk.state, (state) => state.countryCode);
  const modal = { restaurantId: desk.till.restaurant.id, currency, restaurantCountryCode, onClose };

  if (kind === 'newTab')
    return <CreateTabModal {...modal} onCreate={(type, details) => createOrder(desk, type, details)} />;
  if (!tab) return null;
  if (kind === 'convert') {
    return (
      <CreateTabModal
        {...modal}
        converting
        currentOrderType={isTableTicket(tab) ? 'dine_in_full_service' : tab.fulfillmentType}
        savedFulfillmentDetails={tab.savedFulfillmentDetails ?? tab.deliveryDetails ?? undefined}
        onCreate={(type, details) => convertOrder(desk, type, details)}
      />
    );
  }
  return (
    <CreateTabModal
      {...modal}
      initialDeliveryDetails={tab.deliveryDetails ?? undefined}
      onCreate={async (_type, details) => details && editDelivery(desk, details)}
    />
  );
}
