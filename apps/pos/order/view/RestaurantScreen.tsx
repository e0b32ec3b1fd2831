import { useEffect, useMemo, useRef, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { CallerOrderPrompt } from '@/delivery/view/caller/CallerOrderPrompt';
import { useStore } from '@/lib/useStore';
import { getMenuViews, type MenuView } from '@/menu/model/menuViews';
import { useLiveMenu } from '@/menu/view/useLiveMenu';
import { concealedProps } from '@/platform/concealed';
import { BlurTarget } from '@/ui/glass/BlurTarget';
import { OverlayBlurTargetContext } from '@/ui/glass/blurTargets';
import { createOrder } from '../data/desk/switchingOrders';
import { keptOrders } from '../data/desk/tillDesks';
import { OrderDialogHost } from './dialogs/OrderDialogHost';
import { closeStaleDialogs, createOrderDialogs } from './dialogs/orderDialogs';
import { MenuColumns } from './menu/MenuColumns';
import { MissingMenu } from './menu/MissingMenu';
import { OrderCheckout } from './OrderCheckout';
import { TabPanel } from './panel/TabPanel';
import { useIncomingOrders, useOrderDesks } from './useOrderDesks';

const FULL_HD_PIXELS = 1920;

function usePanelWidth(): number {
  const { width, scale } = useWindowDimensions();
  return Math.round(width * scale) >= FULL_HD_PIXELS ? 400 : 350;
}

const isNotEmpty = (menus: MenuView[]): menus is [MenuView, ...MenuView[]] => menus.length > 0;

/** Order taking. What the till was at before a restart is read from the device first. */
export function RestaurantScreen() {
  const isRead = useStore(keptOrders, (kept) => kept !== null);
  return isRead && <OrderTaking />;
}

/** The menu is on the left, the order on the right. */
function OrderTaking() {
  const { desks, desk } = useOrderDesks();
  const { services, snapshot, error } = useLiveMenu(desks.menu);
  const menus = useMemo(() => (snapshot ? getMenuViews(snapshot) : []), [snapshot]);
  const { setArrangeViewAside } = services.arrange;
  useIncomingOrders(desks, desk, setArrangeViewAside);
  const [dialogs] = useState(createOrderDialogs);
  useEffect(() => closeStaleDialogs(desks, dialogs), [desks, dialogs]);
  // An order that is under way can still be finished when the last menu is switched off.
  const hasOrder = useStore(desk.state, ({ order }) => order.tab !== null || order.lines.length > 0);
  const isArranging = useStore(services.arrange.state, (state) => state.arrangement !== null);
  const panelWidth = usePanelWidth();
  const screen = useRef<View>(null);

  // Keyed, so that it keeps what was typed when the menu arrives behind it.
  const callerPrompt = (
    <CallerOrderPrompt
      key="caller"
      onCreate={(type, details) => createOrder(desk, type, details).then(setArrangeViewAside)}
    />
  );
  if (!snapshot || !(isNotEmpty(menus) || hasOrder)) {
    return (
      <OverlayBlurTargetContext value={screen}>
        <MissingMenu isLoaded={snapshot !== null} error={error} />
        {callerPrompt}
      </OverlayBlurTargetContext>
    );
  }
  return (
    <OverlayBlurTargetContext value={screen}>
      <BlurTarget targetRef={screen} style={styles.columns}>
        {isNotEmpty(menus) ? (
          <MenuColumns
            snapshot={snapshot}
            menus={menus}
            services={services}
            desk={desk}
            dialogs={dialogs}
            panelWidth={panelWidth}
          />
        ) : (
          <MissingMenu isLoaded error="" />
        )}
        <View {...concealedProps(isArranging, { width: panelWidth })}>
          <TabPanel desk={desk} dialogs={dialogs} width={panelWidth} paused={isArranging} />
        </View>
      </BlurTarget>
      <OrderDialogHost desk={desk} dialogs={dialogs} />
      {callerPrompt}
      <OrderCheckout desk={desk} />
    </OverlayBlurTargetContext>
  );
}

const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: 'row', paddingTop: 10 },
});
