import { StyleSheet } from 'react-native';
import Animated from 'react-native-reanimated';
import type { TabDraftItem } from '@/item-config/model/tabDraftItem';
import { useStore } from '@/lib/useStore';
import { TinySpinner } from '@/ui/buttons/TinySpinner';
import { layout } from '@/ui/layout';
import { useFadeIn } from '@/ui/modals/formLook';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import type { OrderDesk } from '../../data/desk/orderDesk';
import { mergeLine } from '../../model/orderLines';
import { PANEL_HEADER_HEIGHT } from './OrderHeader';

/** On most lines the dishes are on their order before this would be read. */
const DELAY_MS = 150;

function Waiting({ lines }: { lines: TabDraftItem[] }) {
  const { colors } = useTheme();
  const names = lines.map(({ quantity, title }) => (quantity > 1 ? `${quantity}x ${title}` : title));
  return (
    <Animated.View
      role="status"
      style={[layout.row, styles.dishes, { backgroundColor: colors.background }, useFadeIn(DELAY_MS)]}
    >
      <TinySpinner size={18} color={colors.loadingIndicator} />
      <Text weight="medium" lineHeight={21} style={layout.fill}>
        {`Adding ${names.join(', ')}`}
      </Text>
    </Animated.View>
  );
}

/** Dishes that wait for their order. Staff who saw nothing of them would tap them again. */
export function WaitingDishes({ desk }: { desk: OrderDesk }) {
  const waiting = useStore(desk.state, (state) => state.waitingDishes);
  const swiped = useStore(desk.state, (state) => state.swipedDishes);
  const dishes = [...waiting, ...swiped].map(({ line }) => line);
  const lines = dishes.reduce<TabDraftItem[]>((merged, line) => mergeLine(merged, line), []);
  return lines.length > 0 && <Waiting lines={lines} />;
}

const styles = StyleSheet.create({
  dishes: {
    position: 'absolute',
    top: PANEL_HEADER_HEIGHT,
    left: 0,
    right: 10,
    gap: 10,
    paddingHorizontal: 15,
    paddingVertical: 12,
    pointerEvents: 'none',
  },
});
