import { memo, useMemo } from 'react';
import { useWindowDimensions, View } from 'react-native';
import Animated, { useAnimatedStyle, useDerivedValue, useSharedValue } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { MainScreenId } from '@/session/model/mainScreens';
import { themedStyles } from '@/ui/theme/themedStyles';
import { ENTRY_HEIGHT, highlightLeft, ROW_PADDING, tabStrip } from '../model/navigationGeometry';
import type { UserBadge } from '../model/userBadge';
import { HighlightMaterial } from './HighlightMaterial';
import { NavigationButton } from './NavigationButton';
import { ALL_TABS, allNavigationItems, metricsOf, settingsItem, TABS_WITHOUT_FLOOR } from './navigationItems';
import { UserButton } from './UserButton';
import { useNavigationSelection } from './useNavigationSelection';

const ROW_HEIGHT = 65;
const SELECTED_WIDTHS = allNavigationItems.map(({ selectedWidth }) => selectedWidth);
const SETTINGS_METRICS = metricsOf(settingsItem);

interface BottomNavigationProps {
  activeScreen: MainScreenId;
  reservationsEnabled: boolean;
  user: UserBadge;
  callsign: string;
  onScreenChange(screen: MainScreenId): void;
  onUserPress(): void;
}

export const BottomNavigation = memo(function BottomNavigation({
  activeScreen,
  reservationsEnabled,
  user,
  callsign,
  onScreenChange,
  onUserPress,
}: BottomNavigationProps) {
  const styles = useStyles();
  const insets = useSafeAreaInsets();
  const { items, metrics } = reservationsEnabled ? ALL_TABS : TABS_WITHOUT_FLOOR;
  const { weights, selectOnUI } = useNavigationSelection(activeScreen, onScreenChange);
  const windowWidth = useWindowDimensions().width;
  const strip = useMemo(() => tabStrip(metrics, windowWidth), [metrics, windowWidth]);

  const rowWidth = useSharedValue(0);
  const highlightWidth = useDerivedValue(() =>
    weights.get().reduce((sum, weight, index) => sum + weight * (SELECTED_WIDTHS[index] ?? 0), 0),
  );
  const highlight = useAnimatedStyle(() => {
    // The blocks on either side are equally wide, so the strip is centred.
    const bar = { rowWidth: rowWidth.get(), menuLeft: (rowWidth.get() - strip.width) / 2 };
    return {
      opacity: bar.rowWidth > 0 ? 1 : 0,
      width: highlightWidth.get(),
      transform: [{ translateX: highlightLeft(strip, SETTINGS_METRICS, weights.get(), bar) }],
    };
  });

  return (
    <View style={[styles.bar, { paddingBottom: insets.bottom }]}>
      <View style={styles.row} onLayout={(event) => rowWidth.set(event.nativeEvent.layout.width)}>
        <Animated.View style={[styles.highlight, highlight]}>
          <HighlightMaterial width={highlightWidth} />
        </Animated.View>
        <View style={styles.userBlock}>
          <UserButton user={user} callsign={callsign} onPress={onUserPress} />
        </View>
        <View role="tablist" style={{ width: strip.width, height: ENTRY_HEIGHT }}>
          {items.map((item) => (
            <NavigationButton
              key={item.id}
              item={item}
              selected={item.id === activeScreen}
              weights={weights}
              strip={strip}
              onSelectUI={selectOnUI}
            />
          ))}
        </View>
        <View style={styles.settingsBlock}>
          <NavigationButton
            item={settingsItem}
            selected={activeScreen === settingsItem.id}
            weights={weights}
            onSelectUI={selectOnUI}
          />
        </View>
      </View>
    </View>
  );
});

const useStyles = themedStyles(({ colors }) => ({
  bar: { backgroundColor: colors.background },
  row: {
    height: ROW_HEIGHT,
    paddingHorizontal: ROW_PADDING,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
  },
  highlight: {
    position: 'absolute',
    left: 0,
    top: (ROW_HEIGHT - ENTRY_HEIGHT) / 2,
    height: ENTRY_HEIGHT,
    borderRadius: ENTRY_HEIGHT / 2,
    overflow: 'hidden',
    pointerEvents: 'none',
  },
  userBlock: { flex: 1, alignItems: 'flex-start' },
  settingsBlock: { flex: 1, alignItems: 'flex-end' },
}));
