import { memo, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { DragScrollView } from '@/platform/scrolling';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { useStableCallback } from '@/ui/useStableCallback';
import { allDay } from '../../model/kitchenFilters';
import { toggleItem } from '../../model/ticketSelection';
import type { ControlsProps } from './controlsProps';

const SWATCHES = ['#0059FF', '#4D87FF', '#8197BB', '#64748B', '#CBD5E1', '#DC1828', '#F15B3B', '#9D6853'];

export function ControlsHeading({ title, children }: { title: string; children?: ReactNode }) {
  return (
    <View style={[layout.row, styles.heading]}>
      <Text role="heading" size={13} weight="medium" color="secondaryText">
        {title}
      </Text>
      {children}
    </View>
  );
}

interface EntryProps {
  itemKey: string;
  label: string;
  place: number;
  selected: boolean;
  onPress(itemKey: string): void;
}

const AllDayEntry = memo(function AllDayEntry({ itemKey, label, place, selected, onPress }: EntryProps) {
  const { colors } = useTheme();
  return (
    <Touchable
      aria-label={`${label}, filter tickets`}
      aria-selected={selected}
      onPress={() => onPress(itemKey)}
      style={[layout.row, styles.entry, selected && { backgroundColor: colors.glassBackgroundSelected }]}
    >
      <View style={[styles.swatch, { backgroundColor: SWATCHES[place % SWATCHES.length] }]} />
      <Text numberOfLines={1} style={layout.shrink}>
        {label}
      </Text>
    </Touchable>
  );
});

/** How many of each dish are still to be made. A tap shows the tickets that want it. */
export function AllDayList({ tickets, selection, onSelect }: ControlsProps) {
  const toggle = useStableCallback((key: string) => onSelect(toggleItem(selection, key)));
  const counts = allDay(tickets);
  if (counts.length === 0) return null;
  return (
    <>
      <ControlsHeading title="All day">
        {selection.itemKey !== null && (
          <Touchable hitSlop={12} onPress={() => onSelect({ ...selection, itemKey: null })}>
            <Text size={13} weight="medium" color="textLink">
              Clear
            </Text>
          </Touchable>
        )}
      </ControlsHeading>
      <DragScrollView style={layout.fill} showsVerticalScrollIndicator={false}>
        {counts.map(({ key, title, quantity }, place) => (
          <AllDayEntry
            key={key}
            itemKey={key}
            label={`${quantity} ${title}`}
            place={place}
            selected={key === selection.itemKey}
            onPress={toggle}
          />
        ))}
      </DragScrollView>
    </>
  );
}

const styles = StyleSheet.create({
  heading: { justifyContent: 'space-between', paddingHorizontal: 12, paddingTop: 18, paddingBottom: 8 },
  entry: { height: 36, gap: 14, paddingHorizontal: 16, borderRadius: 10 },
  swatch: { width: 11, height: 11, borderRadius: 3 },
});
