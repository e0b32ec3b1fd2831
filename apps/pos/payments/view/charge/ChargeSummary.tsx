/*
 * Lists what is being charged in a fixed-width column: a title, the customer of a delivery, the
 * order lines and the totals. The lines scroll, while the header and totals stay in place. To open
 * quickly, the first render draws a limited number of lines and a deferred render adds the rest.
 */
import { memo, useDeferredValue } from 'react';
import { View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { HEADER_HEIGHT } from '@/item-config/model/editor/editorLayout';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { DragScrollView } from '@/platform/scrolling';
import { CustomerDetails } from '@/tabs/view/CustomerDetails';
import { SummaryValue, TabSummaryRow } from '@/tabs/view/TabSummaryRow';
import { tabItemStyles, tabSummaryStyles } from '@/tabs/view/tabStyles';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { chargeLineOfDraft, chargeLineOfSnapshot } from '../../model/chargeLines';
import { ChargeLineRow } from './ChargeLineRow';
import type { Bill } from './chargeScreenProps';

/**
 * Shared with ChargeScreen, which slides the panel by exactly its own width so that it starts and
 * ends just out of sight.
 */
export const SUMMARY_WIDTH = 360;

/** More than the tallest tablet shows at once. The rest of a long bill is drawn once the screen is up. */
const FIRST_LINES = 20;

function Totals({ bill }: { bill: Bill }) {
  const styles = useStyles();
  const { bottom } = useSafeAreaInsets();
  const { tab, discountAmountMinor, serviceChargeAmountMinor, includedTipAmountMinor = 0 } = bill;
  // A plain function and not a component, as one defined in here would be a new type on each
  // render and be remounted. `sign` is put before the formatted amount.
  const row = (label: string, amountMinor: number, sign = '') => (
    <TabSummaryRow label={label}>
      <SummaryValue>{sign + formatMinorCurrency(amountMinor, tab.currency)}</SummaryValue>
    </TabSummaryRow>
  );
  // The discount gets its minus only above zero, so no discount doesn't read as minus nothing. A
  // delivery shows its fee even at zero, while the service charge and tip rows vanish at zero. The
  // margin keeps the total clear of the bottom inset.
  return (
    <View style={[tabSummaryStyles.tabSummary, styles.divider, { marginBottom: bottom }]}>
      {row(bill.taxLabel, bill.taxAmountMinor)}
      {row('Discount', discountAmountMinor, discountAmountMinor > 0 ? '−' : '')}
      {row('Subtotal', bill.subtotalAmountMinor)}
      {tab.fulfillmentType === 'delivery' && row('Delivery fee', bill.deliveryFeeAmountMinor)}
      {serviceChargeAmountMinor > 0 && row(bill.serviceChargeLabel, serviceChargeAmountMinor)}
      {includedTipAmountMinor > 0 && row('Tip', includedTipAmountMinor)}
      <View style={tabSummaryStyles.tabSummaryRow}>
        <Text size={18} weight="semibold">
          Total
        </Text>
        <Text size={18} weight="semibold">
          {formatMinorCurrency(bill.totalAmountMinor, tab.currency)}
        </Text>
      </View>
    </View>
  );
}

/** The bill, line by line, for staff and customer to check before paying. */
export const ChargeSummary = memo(function ChargeSummary({ title, bill }: { title: string; bill: Bill }) {
  // The memo matters because ChargeScreen hands down its own props object as the bill. That object
  // stays the same when only the charge's state changes, so keying in an amount doesn't redraw the
  // list.
  const styles = useStyles();
  const { top } = useSafeAreaInsets();
  const { tab, items, orderSnapshot } = bill;
  // Null for anything but a delivery, which leaves out the customer block. Where it is shown, the
  // customer group is blanked first.
  const customer = tab.fulfillmentType === 'delivery' ? tab.deliveryDetails : null;
  // The first render gets 20 and React then renders again in the background with infinity, for
  // which slice takes every line. A bill of 60 lines shows 20, then 60; one of 12 is whole at
  // once.
  const drawnLines = useDeferredValue(Number.POSITIVE_INFINITY, FIRST_LINES);
  // A snapshot wins outright: `items` isn't read at all when there is one, and the two are never
  // merged.
  const lines = orderSnapshot
    ? orderSnapshot.items.map((item) => chargeLineOfSnapshot(item, tab.currency))
    : items.map((item) => chargeLineOfDraft(item, tab.currency));

  return (
    <View role="region" aria-label="Bill" style={[styles.panel, styles.divider, { paddingTop: top }]}>
      <View style={[styles.header, styles.divider]}>
        <Text role="heading" size={16} weight="medium" numberOfLines={1}>
          {title}
        </Text>
      </View>
      <DragScrollView style={layout.fill}>
        {customer && (
          <View style={[styles.line, styles.divider]}>
            <CustomerDetails details={{ ...customer, customerGroup: undefined }} />
          </View>
        )}
        {lines.slice(0, drawnLines).map((line, position) => (
          <View key={position} style={[styles.line, styles.divider]}>
            <ChargeLineRow line={line} />
          </View>
        ))}
      </DragScrollView>
      <Totals bill={bill} />
    </View>
  );
});

/**
 * `line` spreads the shared item style first, so the values after it win.
 */
const useStyles = themedStyles(({ colors }) => ({
  panel: { flex: 1, width: SUMMARY_WIDTH, borderRightWidth: 1, backgroundColor: colors.secondaryBackground },
  divider: { borderColor: colors.tabHeaderBorder },
  header: { height: HEADER_HEIGHT, justifyContent: 'center', paddingHorizontal: 15, borderBottomWidth: 1 },
  line: { ...tabItemStyles.lineItem, flexDirection: 'row', paddingHorizontal: 15, paddingVertical: 16 },
}));
