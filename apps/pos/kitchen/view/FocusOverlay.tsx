/*
 * Shows one kitchen ticket at a time in a modal over the app, with its neighbours on the pages
 * beside it. The parent owns the focus: it passes in the tickets and the index, and the page that
 * the pager settles on goes back through onFocus as an order id. Closing takes the same route with
 * null, so the overlay holds no focus state of its own.
 */
import { XCircleIcon } from 'phosphor-react-native/src/icons/XCircle';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { clamp } from '@/lib/clamp';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { SessionToastStack } from '@/ui/notices/SessionToastStack';
import { SnapPager } from '@/ui/SnapPager';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { useMeasuredSize } from '@/ui/useMeasuredSize';
import { isUrgent } from '../model/kitchenFilters';
import type { KitchenOrder } from '../model/kitchenOrders';
import { TicketCard } from './card/TicketCard';
import type { SharedCardProps } from './card/ticketProps';
import { Waiting } from './Placeholders';
import type { TicketFocus } from './useTicketFocus';

const WIDEST_CARD = 520;
const CARD_SPACING = 24;
const LEAST_MARGIN = 50;

interface FocusOverlayProps extends TicketFocus {
  cardProps: SharedCardProps;
  /** With null, focus mode ends. */
  onFocus(orderId: string | null): void;
}

function FocusPager({ tickets, index, cardProps, onFocus }: FocusOverlayProps) {
  const [{ width, height }, measure] = useMeasuredSize();
  // Leaves 16 on either side until the cap applies: a width of 400 gives a card of 368, and a
  // width of 1000 gives 520. The lower bound keeps the size positive in a very narrow view.
  const cardWidth = clamp(width - 32, 1, WIDEST_CARD);
  const pitch = cardWidth + CARD_SPACING;

  // An order flagged kds_summary gets a spinner in a panel of the same size, so the pages keep
  // their places when the full ticket replaces it.
  const renderPage = (order: KitchenOrder) => (
    <PosModalPanel style={[layout.centered, { width: cardWidth, height, alignSelf: 'center' }]}>
      {order.raw.kds_summary ? (
        <Waiting label={`Loading ticket ${order.number}`} />
      ) : (
        <TicketCard
          {...cardProps}
          focused
          order={order}
          urgent={isUrgent(order)}
          cardWidth={cardWidth}
          cardHeight={height}
        />
      )}
    </PosModalPanel>
  );

  // The pager waits for a measured size, because its page size and padding derive from it. Half
  // the leftover width on each side centres a page: at 400 the pitch is 392 and the padding 4, at
  // 1000 they are 544 and 228. A settled index without a ticket becomes null, which ends focus
  // mode.
  return (
    <View testID="focus-pager" onLayout={measure} style={styles.pager}>
      {width > 0 && height > 0 && (
        <SnapPager
          horizontal
          data={tickets}
          keyOf={({ id }) => id}
          renderPage={renderPage}
          pageSize={pitch}
          sidePadding={(width - pitch) / 2}
          pagesKept={2}
          index={index}
          onSettle={(at) => onFocus(tickets[at]?.id ?? null)}
        />
      )}
    </View>
  );
}

/** One ticket at a time, large, over the whole app. */
export function FocusOverlay(props: FocusOverlayProps) {
  const { colors } = useTheme();
  const insets = useSafeAreaInsets();
  // Both bars share one height, which leaves equal room above and below the pager: insets of 59
  // and 34 give 59 twice, and insets under 50 give 50.
  const margin = { height: Math.max(LEAST_MARGIN, insets.top, insets.bottom) };
  const exit = () => props.onFocus(null);

  return (
    <PosModal visible onClose={exit}>
      <View style={margin} />
      <FocusPager {...props} />
      <View style={[layout.centered, margin]}>
        <Touchable hitSlop={14} onPress={exit} style={[layout.row, styles.exit]}>
          <XCircleIcon size={20} color={colors.primaryText} />
          <Text weight="medium">Exit focus mode</Text>
        </Touchable>
      </View>
      <SessionToastStack />
    </PosModal>
  );
}

const styles = StyleSheet.create({
  pager: { flex: 1, alignSelf: 'stretch' },
  exit: { height: 22, gap: 6 },
});
