import { memo, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useLocationCurrency } from '@/session/view/useAuth';
import { posTabTitle } from '@/tabs/model/tabTitles';
import { layout } from '@/ui/layout';
import { DeliveryBlock } from './DeliveryBlock';
import { Dimmed } from './Dimmed';
import { LeaseOverlay } from './LeaseOverlay';
import { OrderBody } from './OrderBody';
import { OrderFooter } from './OrderFooter';
import { OrderHeader } from './OrderHeader';
import { OrderSummary } from './OrderSummary';
import { isInFlux, type PanelProps } from './panelProps';

interface OrderPanelProps extends PanelProps {
  /** In place of the tab's own title. */
  title?: string;
  /** The line whose menu or editor is open. */
  selectedTabItemId?: string | null;
  isEditingDelivery?: boolean;
  /** Takes the page's place, which keeps its scroll position beneath. */
  cover?: ReactNode;
}

/** One order's page. It holds nothing: it shows what it is given and reports what was pressed. */
export const OrderPanel = memo(function OrderPanel(props: OrderPanelProps) {
  const { title, selectedTabItemId = null, isEditingDelivery = false, cover, ...panel } = props;
  const { order, status, actions } = panel;
  const { tab } = order;
  const locationCurrency = useLocationCurrency();
  const currency = tab?.currency ?? locationCurrency;
  const tabTitle = tab ? posTabTitle(tab) : 'No tab selected';
  const isCovered = Boolean(cover);

  return (
    <View role="region" aria-label="Current order" style={[layout.fill, styles.page]}>
      <View aria-hidden={isCovered} style={[layout.fill, isCovered && styles.invisible]}>
        <OrderHeader tab={tab} title={title ?? tabTitle} status={status} actions={actions} />
        <Dimmed when={status.leaseTrouble !== null} style={layout.fill}>
          {tab?.deliveryDetails && (
            <DeliveryBlock
              details={tab.deliveryDetails}
              onEdit={tab.fulfillmentType === 'delivery' ? actions.onEditDelivery : undefined}
              disabled={isInFlux(status)}
              isEditing={isEditingDelivery}
            />
          )}
          <View style={layout.fill}>
            <OrderBody {...panel} currency={currency} selectedTabItemId={selectedTabItemId} />
          </View>
          {tab && order.tabItems.length > 0 && !status.unread && (
            <OrderSummary order={order} actions={actions} disabled={status.editBlocked} currency={currency} />
          )}
          <OrderFooter {...panel} currency={currency} />
        </Dimmed>
      </View>
      {isCovered && <View style={[StyleSheet.absoluteFill, styles.page]}>{cover}</View>}
      {status.leaseTrouble && <LeaseOverlay trouble={status.leaseTrouble} orderTitle={tabTitle} />}
    </View>
  );
});

const styles = StyleSheet.create({
  page: { paddingRight: 10, paddingBottom: 10 },
  invisible: { opacity: 0, pointerEvents: 'none' },
});
