import { memo, useState } from 'react';
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { useStore } from '@/lib/useStore';
import type { ItemCardView } from '@/menu/model/itemCardView';
import { ArrangeDrawer } from '@/menu/view/arrange/ArrangeDrawer';
import { ItemFilterBar } from '@/menu/view/grid/ItemFilterBar';
import { ItemGrid } from '@/menu/view/grid/ItemGrid';
import { CategoryRail } from '@/menu/view/rail/CategoryRail';
import { CATEGORY_RAIL_WIDTH } from '@/menu/view/rail/railMetrics';
import type { MenuServices } from '@/menu/view/useLiveMenu';
import { footerSessionsOf, pendingLinks } from '@/payments/data/links/pendingLinks';
import {
  LINK_PAYMENT_FOOTER_HEIGHT,
  PendingLinkPaymentsFooter,
} from '@/payments/view/links/PendingLinkPaymentsFooter';
import { concealedProps } from '@/platform/concealed';
import { useLocationCurrency } from '@/session/view/useAuth';
import { layout } from '@/ui/layout';
import { useStableCallback } from '@/ui/useStableCallback';
import type { OrderDesk } from '../../data/desk/orderDesk';
import { type OrderDialogs, selectItem } from '../dialogs/orderDialogs';
import { ManagedItem } from './ManagedItem';
import { useItemCards } from './useItemCards';
import { type ActiveMenus, useMenuBrowser } from './useMenuBrowser';
import { usePaymentFooterHeight } from './usePaymentFooterHeight';

type MenuColumnsProps = ActiveMenus & {
  services: MenuServices;
  desk: OrderDesk;
  dialogs: OrderDialogs;
  panelWidth: number;
};

/** In Arrange mode the drawer takes the rail's room as well as the order panel's, so the cards keep their size. */
const DRAWER_OVERHANG = CATEGORY_RAIL_WIDTH - 1;

/** The category rail, and beside it the filter and the cards. */
export const MenuColumns = memo(function MenuColumns(props: MenuColumnsProps) {
  const { snapshot, services, desk, dialogs, panelWidth } = props;
  const { arrange } = services;
  const currency = useLocationCurrency();
  const arrangedCategoryId = useStore(arrange.state, (state) => state.arrangement?.categoryId ?? null);
  const isArranging = arrangedCategoryId !== null;
  const selectedItemId = useStore(arrange.state, (state) => state.selectedItemId);
  const browser = useMenuBrowser(props, desk, dialogs, arrangedCategoryId);
  const cards = useItemCards(browser.items, browser.deals, arrange);
  const [managedItem, setManagedItem] = useState<ItemCardView | null>(null);

  const onItemPress = useStableCallback((card: ItemCardView) =>
    isArranging ? arrange.select(card.id) : selectItem(desk, dialogs, card),
  );
  // A repeat that lands just before the card's editor opens, and lingers, is no long press.
  const onItemLongPress = useStableCallback((card: ItemCardView) => {
    if (!dialogs.get()) setManagedItem(card);
  });
  const onItemOrderChange = useStableCallback((order: string[]) =>
    arrange.edit((current) => ({ ...current, order }), null),
  );

  const hasLinksOut = useStore(pendingLinks, (links) => footerSessionsOf(links).length > 0);
  const footerHeight = usePaymentFooterHeight(hasLinksOut, LINK_PAYMENT_FOOTER_HEIGHT);
  const [viewportHeight, setViewportHeight] = useState(0);
  function measureViewport({ nativeEvent }: LayoutChangeEvent) {
    // A hidden screen has no height, and should come back as it was.
    if (nativeEvent.layout.height > 0) setViewportHeight(nativeEvent.layout.height);
  }

  return (
    <>
      <View {...concealedProps(isArranging, [styles.rail, isArranging && styles.setAside])}>
        <CategoryRail {...browser.rail} />
      </View>
      <View style={[styles.workspace, isArranging && styles.besideDrawer]}>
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
            onItemLongPress={onItemLongPress}
            onGridDimensionsChange={arrange.setGridShape}
            reorderEnabled={isArranging}
            selectedItemId={selectedItemId}
            onItemOrderChange={onItemOrderChange}
          />
          <PendingLinkPaymentsFooter height={footerHeight} />
        </View>
      </View>
      <ArrangeDrawer arrange={arrange} cards={cards} width={panelWidth + DRAWER_OVERHANG} />
      {managedItem && (
        <ManagedItem
          item={managedItem}
          categoryId={browser.shownCategoryId}
          snapshot={snapshot}
          services={services}
          onArranging={() => browser.filterBar.onChangeText('')}
          onClose={() => setManagedItem(null)}
        />
      )}
    </>
  );
});

const styles = StyleSheet.create({
  rail: { width: CATEGORY_RAIL_WIDTH },
  setAside: { position: 'absolute', top: 10, bottom: 0 },
  besideDrawer: { marginRight: DRAWER_OVERHANG },
  workspace: { flex: 1, minWidth: 0 },
  filterSlot: { height: 60, justifyContent: 'center', paddingHorizontal: 10 },
  viewport: { overflow: 'hidden' },
});
