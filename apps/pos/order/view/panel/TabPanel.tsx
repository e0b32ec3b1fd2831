import { memo, useMemo, useState } from 'react';
import { View } from 'react-native';
import { useStore } from '@/lib/useStore';
import { layout } from '@/ui/layout';
import { SnapPager } from '@/ui/SnapPager';
import { useScreenRefreshActive } from '@/ui/screens/screenVisibility';
import type { OrderDesk } from '../../data/desk/orderDesk';
import { navigateOrder } from '../../data/desk/switchingOrders';
import { carouselWindow, MAX_CAROUSEL_PAGES } from '../../model/carouselOrder';
import type { OrderDialogs } from '../dialogs/orderDialogs';
import { CurrentOrder } from './CurrentOrder';
import { OrderPreview } from './OrderPreview';
import { panelActionsOf } from './panelActions';
import { useOrderCarousel, useTabOccupancy } from './useOrderCarousel';
import { useVanishedOrder } from './useVanishedOrder';

/** Stands for the tab id while there is no tab, and keys the live page so that it is never mounted anew. */
const CURRENT = 'current';

interface TabPanelProps {
  desk: OrderDesk;
  dialogs: OrderDialogs;
  width: number;
  /** The panel is covered, and stays on its order. */
  paused: boolean;
}

/** The right-hand column: the current order, with its neighbours a swipe away. */
export const TabPanel = memo(function TabPanel({ desk, dialogs, width, paused }: TabPanelProps) {
  const isActive = useScreenRefreshActive() && !paused;
  const tabId = useStore(desk.state, (state) => state.order.tab?.id ?? CURRENT);
  const isCheckingOut = useStore(desk.state, (state) => state.checkoutPrices !== null);
  const isBusy = useStore(desk.state, (state) => state.busy);
  const serviceChargeConfigured = useStore(desk.state, (state) => state.priced.serviceChargeConfigured);
  const serviceChargeLabel = useStore(desk.state, (state) => state.priced.serviceChargeLabel);
  const isFiring = useStore(dialogs.firePanel);
  const actions = useMemo(() => panelActionsOf(desk, dialogs), [desk, dialogs]);

  const carousel = useOrderCarousel(desk, isActive && !isCheckingOut);
  const busyTabIds = useTabOccupancy(desk.till.restaurant.id, isActive);
  const pageOf = (id: string | undefined) => carousel.pages.find((page) => page.tab.id === id);

  // The pages hold still from the finger's landing until the swipe has been acted on.
  const [swipedIds, setSwipedIds] = useState<string[] | null>(null);
  const nearIds = carouselWindow(carousel.tabs, tabId).map((tab) => tab.id);
  const ownIds = tabId === CURRENT ? [...nearIds, CURRENT] : [tabId];
  const pageIds = [swipedIds, nearIds].find((ids) => ids?.includes(tabId)) ?? ownIds;

  const maySwipe = !isBusy && !isFiring && !isCheckingOut;
  useVanishedOrder(desk, carousel.ending, maySwipe && !swipedIds);

  function settle(index: number) {
    const target = pageOf(pageIds[index]);
    // A dialog that opened during the swipe belongs to the order beneath it.
    if (target && target.tab.id !== tabId && !dialogs.get()) navigateOrder(desk, target);
    setSwipedIds(null);
  }

  const renderPage = (id: string) =>
    id === tabId ? (
      <CurrentOrder desk={desk} dialogs={dialogs} actions={actions} />
    ) : (
      <OrderPreview
        page={pageOf(id)}
        lockedByAnotherDevice={busyTabIds.has(id)}
        serviceChargeConfigured={serviceChargeConfigured}
        serviceChargeLabel={serviceChargeLabel}
        actions={actions}
      />
    );

  return (
    <View style={layout.fill}>
      <SnapPager
        horizontal
        data={pageIds}
        keyOf={(id) => (id === tabId ? CURRENT : id)}
        renderPage={renderPage}
        pageSize={width}
        pagesKept={MAX_CAROUSEL_PAGES}
        index={pageIds.indexOf(tabId)}
        scrollEnabled={maySwipe}
        onDragStart={() => setSwipedIds(pageIds)}
        onSettle={settle}
      />
    </View>
  );
});
