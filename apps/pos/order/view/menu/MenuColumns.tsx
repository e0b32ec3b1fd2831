import { memo, useCallback, useState } from 'react';
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { useLocationCurrency } from '@/app/session/view/useAuth';
import { useStore } from '@/lib/useStore';
import type { ItemCardView } from '@/menu/model/itemCardView';
import { ItemFilterBar } from '@/menu/view/grid/ItemFilterBar';
import { ItemGrid } from '@/menu/view/grid/ItemGrid';
import { CategoryRail } from '@/menu/view/rail/CategoryRail';
import { CATEGORY_RAIL_WIDTH } from '@/menu/view/rail/railMetrics';
import { footerSessionsOf, pendingLinks } from '@/payments/data/links/pendingLinks';
import {
  LINK_PAYMENT_FOOTER_HEIGHT,
  PendingLinkPaymentsFooter,
} from '@/payments/view/links/PendingLinkPaymentsFooter';
import { layout } from '@/ui/layout';
import type { OrderDesk } from '../../data/desk/orderDesk';
import { type OrderDialogs, selectItem } from '../dialogs/orderDialogs';
import { useItemCards } from './useItemCards';
import { type ActiveMenus, useMenuBrowser } from './useMenuBrowser';
import { usePaymentFooterHeight } from './usePaymentFooterHeight';

type MenuColumnsProps = ActiveMenus & { desk: OrderDesk; dialogs: OrderDialogs };

/** The category rail, and beside it the filter and the cards. */
export const MenuColumns = memo(function MenuColumns({ desk, dialogs, ...menus }: MenuColumnsProps) {
  const currency = useLocationCurrency();
  const browser = useMenuBrowser(menus, desk, dialogs);
  const cards = useItemCards(browser.items, browser.deals);
  const onItemPress = useCallback((card: ItemCardView) => selectItem(desk, dialogs, card), [desk, dialogs]);

  const hasLinksOut = useStore(pendingLinks, (links) => footerSessionsOf(links).length > 0);
  const footerHeight = usePaymentFooterHeight(hasLinksOut, LINK_PAYMENT_FOOTER_HEIGHT);
  const [viewportHeight, setViewportHeight] = useState(0);
  function measureViewport({ nativeEvent }: LayoutChangeEvent) {
    // A hidden screen has no height, and should come back as it was.
    if (nativeEvent.layout.height > 0) setViewportHeight(nativeEvent.layout.height);
  }

  return (
    <>
      <View style={styles.rail}>
        <CategoryRail {...browser.rail} />
      </View>
      <View style={styles.workspace}>
        <View style={styles.filterSlot}>
          <ItemFilterBar {...browser.filterBar} />
        </View>
        <View onLayout={measureViewport} style={[layout.fill, styles.viewport]}>
          <ItemGrid
            items={cards}
            currency={currency}
            fullViewportHeight={viewportHeight}
            reservedFooterHeight={footerHeight}
            emptyMessage={browser.emptyMessage}
            onItemPress={onItemPress}
          />
          <PendingLinkPaymentsFooter height={footerHeight} />
        </View>
      </View>
    </>
  );
});

const styles = StyleSheet.create({
  rail: { width: CATEGORY_RAIL_WIDTH },
  workspace: { flex: 1, minWidth: 0 },
  filterSlot: { height: 60, justifyContent: 'center', paddingHorizontal: 10 },
  viewport: { overflow: 'hidden' },
});
