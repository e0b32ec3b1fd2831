import { memo } from 'react';
import { View } from 'react-native';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import {
  ChargeRow,
  SummaryAdd,
  SummaryEdit,
  SummaryRemove,
  type SummaryRowProps,
  TabSummaryRow,
} from '@/tabs/view/TabSummaryRow';
import { tabSummaryStyles } from '@/tabs/view/tabStyles';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import type { PanelProps } from './panelProps';

/** Something that staff write themselves, and can edit. */
const EntryRow = memo(function EntryRow(props: SummaryRowProps) {
  const { name, label, value, onPress, onClear, disabled } = props;
  return (
    <TabSummaryRow label={label}>
      {value === null ? (
        <SummaryAdd label={`Add tab ${name}`} text={`Add ${name}`} onPress={onPress} disabled={disabled} />
      ) : (
        <>
          <SummaryRemove label={`Remove tab ${name}`} onPress={onClear} disabled={disabled} />
          <SummaryEdit label={`Edit tab ${name}`} text={value} onPress={onPress} disabled={disabled} />
        </>
      )}
    </TabSummaryRow>
  );
});

interface OrderSummaryProps extends Omit<PanelProps, 'status'> {
  currency: string;
  disabled: boolean;
}

export const OrderSummary = memo(function OrderSummary(props: OrderSummaryProps) {
  const { order, actions, currency, disabled } = props;
  const { colors } = useTheme();
  const money = (amountMinor: number) => formatMinorCurrency(amountMinor, currency);
  return (
    <View style={[tabSummaryStyles.tabSummary, { borderColor: colors.tabHeaderBorder }]}>
      <EntryRow
        name="note"
        label="Note"
        value={order.note || null}
        onPress={actions.onNotePress}
        onClear={actions.onNoteClear}
        disabled={disabled}
      />
      <EntryRow
        name="discount"
        label="Discount"
        value={order.discountMinor > 0 ? `−${money(order.discountMinor)}` : null}
        onPress={actions.onDiscountPress}
        onClear={actions.onDiscountClear}
        disabled={disabled}
      />
      {order.tab?.fulfillmentType === 'delivery' && (
        <ChargeRow
          name="delivery fee"
          label="Delivery fee"
          value={order.deliveryFeeMinor === null ? null : money(order.deliveryFeeMinor)}
          onPress={actions.onDeliveryFeePress}
          onClear={actions.onDeliveryFeeClear}
          disabled={disabled}
        />
      )}
      {order.serviceChargeConfigured && (
        <ChargeRow
          name="service charge"
          label={order.serviceChargeLabel}
          value={order.serviceChargeApplied ? money(order.serviceChargeAmountMinor) : null}
          onPress={actions.onServiceChargePress}
          onClear={actions.onServiceChargeClear}
          disabled={disabled}
        />
      )}
      <TabSummaryRow label="Total">
        <Text style={tabSummaryStyles.tabSummaryTotal}>{money(order.totalMinor)}</Text>
      </TabSummaryRow>
    </View>
  );
});
