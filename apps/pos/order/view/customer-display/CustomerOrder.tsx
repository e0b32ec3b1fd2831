import { useEffect, useRef } from 'react';
import { ScrollView, View } from 'react-native';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import type { Tab } from '@/tabs/model/tab';
import { TabItemContent } from '@/tabs/view/TabItemContent';
import { SummaryValue, TabSummaryRow } from '@/tabs/view/TabSummaryRow';
import { tabItemStyles, tabSummaryStyles } from '@/tabs/view/tabStyles';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import type { ShownOrder } from '../../model/shownOrder';
import { CustomerLogo } from './CustomerLogo';

interface CustomerOrderProps {
  order: ShownOrder;
  tab: Tab;
  logo: string | null;
}

function summaryRows(order: ShownOrder, tab: Tab): { label: string; value: string }[] {
  const money = (amountMinor: number) => formatMinorCurrency(amountMinor, tab.currency);
  const fee = tab.fulfillmentType === 'delivery' ? order.deliveryFeeMinor : null;
  return [
    order.note.trim() !== '' && { label: 'Note', value: order.note },
    order.discountMinor > 0 && { label: 'Discount', value: `−${money(order.discountMinor)}` },
    fee !== null && { label: 'Delivery fee', value: money(fee) },
    order.serviceChargeApplied && {
      label: order.serviceChargeLabel,
      value: money(order.serviceChargeAmountMinor),
    },
  ].filter((row) => row !== false);
}

export function CustomerOrder({ order, tab, logo }: CustomerOrderProps) {
  const styles = useStyles();
  const list = useRef<ScrollView>(null);
  const showLatestLine = () => list.current?.scrollToEnd({ animated: false });
  // biome-ignore lint/correctness/useExhaustiveDependencies: other lines may come to the same height
  useEffect(() => void showLatestLine(), [tab.id, order.tabItems]);
  const rows = summaryRows(order, tab);

  return (
    <View style={styles.screen}>
      <View style={styles.card}>
        <CustomerLogo logo={logo} />
        <View style={styles.total}>
          <Text size={24} color="#000000">
            Total
          </Text>
          <Text
            size={52}
            weight="medium"
            color="#000000"
            align="right"
            numberOfLines={1}
            adjustsFontSizeToFit
            minimumFontScale={0.4}
            style={layout.fill}
          >
            {formatMinorCurrency(order.totalMinor, tab.currency)}
          </Text>
        </View>
      </View>
      <View style={layout.fill}>
        <ScrollView ref={list} onContentSizeChange={showLatestLine} showsVerticalScrollIndicator={false}>
          {order.tabItems.map((line) => (
            <View key={line.id} style={[tabItemStyles.lineItem, styles.divided]}>
              <View style={tabItemStyles.lineItemButton}>
                <TabItemContent item={line} currency={tab.currency} />
              </View>
            </View>
          ))}
        </ScrollView>
        {rows.length > 0 && (
          <View style={[tabSummaryStyles.tabSummary, styles.divided]}>
            {rows.map(({ label, value }) => (
              <TabSummaryRow key={label} label={label}>
                <SummaryValue>{value}</SummaryValue>
              </TabSummaryRow>
            ))}
          </View>
        )}
      </View>
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  screen: {
    flex: 1,
    flexDirection: 'row',
    gap: 12,
    padding: 20,
    backgroundColor: '#000000',
    pointerEvents: 'none',
  },
  card: { flex: 1.85, borderRadius: 18, backgroundColor: '#FFFFFF' },
  total: { flexDirection: 'row', alignItems: 'baseline', gap: 20, paddingHorizontal: 32, paddingBottom: 24 },
  divided: { borderColor: colors.tabHeaderBorder },
}));
