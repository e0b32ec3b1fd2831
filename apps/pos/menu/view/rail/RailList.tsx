import { GiftIcon } from 'phosphor-react-native/src/icons/Gift';
import { SealPercentIcon } from 'phosphor-react-native/src/icons/SealPercent';
import { TicketIcon } from 'phosphor-react-native/src/icons/Ticket';
import { TruckIcon } from 'phosphor-react-native/src/icons/Truck';
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, { Easing, useAnimatedStyle } from 'react-native-reanimated';
import { DragScrollView } from '@/platform/scrolling';
import { Pressable } from '@/ui/buttons/Pressable';
import { GlassSurface } from '@/ui/glass/GlassSurface';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { useGliding } from '@/ui/useGliding';
import { useStableCallback } from '@/ui/useStableCallback';
import type { DealIcon } from '../../model/itemCardView';
import { CategoryIcon } from './CategoryIcon';
import { RAIL_ROW, RAIL_ROW_PADDING } from './railMetrics';

export interface RailEntry {
  id: string;
  title: string;
  subtitle: string;
  imageUrl: string | null;
  /** Stands in for a missing `imageUrl`. */
  icon?: DealIcon;
}

interface RailListProps {
  label: string;
  entries: readonly RailEntry[];
  selectedId: string | null;
  onSelect(id: string): void;
}

const DEAL_ICONS = { sale: SealPercentIcon, ticket: TicketIcon, gift: GiftIcon, delivery: TruckIcon };
const HIGHLIGHT_FILLS = { light: '#EAEBF2', dark: '#1A1A1A' };

function Highlight({ index }: { index: number }) {
  const { mode } = useTheme();
  const top = useGliding(index * RAIL_ROW.height, { duration: 260, easing: Easing.out(Easing.cubic) });
  const sliding = useAnimatedStyle(() => ({ transform: [{ translateY: top.value }] }));
  return (
    <Animated.View style={[styles.highlight, sliding]}>
      <GlassSurface
        {...RAIL_ROW}
        borderRadius={12}
        backgroundColor={HIGHLIGHT_FILLS[mode]}
        angle={-78.75}
        glassEffect={mode === 'dark' ? 0.2 : 1}
      />
    </Animated.View>
  );
}

type RailRowProps = RailEntry & Pick<RailListProps, 'onSelect'> & { selected: boolean };

const RailRow = memo(function RailRow({
  id,
  title,
  subtitle,
  imageUrl,
  icon,
  selected,
  onSelect,
}: RailRowProps) {
  const { colors } = useTheme();
  const color = selected ? colors.iconColor : colors.secondaryText;
  const DealIcon = icon && !imageUrl && DEAL_ICONS[icon];
  return (
    <Pressable
      role="tab"
      aria-label={`${title}, ${subtitle}`}
      aria-selected={selected}
      onPress={() => onSelect(id)}
      style={[layout.row, styles.row]}
    >
      {DealIcon ? <DealIcon size={24} color={color} /> : <CategoryIcon imageUrl={imageUrl} color={color} />}
      <View style={layout.fill}>
        <Text weight="medium" numberOfLines={1}>
          {title}
        </Text>
        <Text size={13} color="secondaryText" numberOfLines={1}>
          {subtitle}
        </Text>
      </View>
    </Pressable>
  );
});

/** One page of the rail, with a highlight that slides to the selected row. */
export function RailList({ label, entries, selectedId, onSelect }: RailListProps) {
  const select = useStableCallback(onSelect);
  const selectedIndex = entries.findIndex(({ id }) => id === selectedId);
  return (
    <DragScrollView
      role="tablist"
      accessibilityLabel={label}
      showsVerticalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
    >
      {selectedIndex >= 0 && <Highlight index={selectedIndex} />}
      <View>
        {entries.map(({ id, title, subtitle, imageUrl, icon }) => (
          <RailRow
            key={id}
            {...{ id, title, subtitle, imageUrl, icon }}
            selected={id === selectedId}
            onSelect={select}
          />
        ))}
      </View>
    </DragScrollView>
  );
}

const styles = StyleSheet.create({
  highlight: { position: 'absolute', top: 0, pointerEvents: 'none' },
  row: { ...RAIL_ROW, paddingHorizontal: RAIL_ROW_PADDING, gap: 12 },
});
