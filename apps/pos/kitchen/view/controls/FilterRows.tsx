import { CallBellIcon } from 'phosphor-react-native/src/icons/CallBell';
import { LightningIcon } from 'phosphor-react-native/src/icons/Lightning';
import { ListIcon } from 'phosphor-react-native/src/icons/List';
import { MoneyIcon } from 'phosphor-react-native/src/icons/Money';
import { ShoppingBagIcon } from 'phosphor-react-native/src/icons/ShoppingBag';
import { TruckIcon } from 'phosphor-react-native/src/icons/Truck';
import { WarningCircleIcon } from 'phosphor-react-native/src/icons/WarningCircle';
import { type ComponentType, memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { FULLY_ROUNDED, layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { useStableCallback } from '@/ui/useStableCallback';
import { fulfillmentLabels, type KitchenFilter } from '../../model/kitchenFilters';
import { selectFilter, ticketsUnder } from '../../model/ticketSelection';
import type { ControlsProps } from './controlsProps';

type Row = {
  id: KitchenFilter | 'drafts';
  label: string;
  Icon: ComponentType<{ size: number; color: string }>;
};

const TYPE_FILTERS: (Row & { id: KitchenFilter })[] = [
  { id: 'all', label: 'All', Icon: ListIcon },
  { id: 'urgent', label: 'Urgent', Icon: LightningIcon },
  { id: 'unpaid', label: 'Unpaid', Icon: MoneyIcon },
  { id: 'dine_in', label: fulfillmentLabels.dine_in, Icon: CallBellIcon },
  { id: 'to_go', label: fulfillmentLabels.to_go, Icon: ShoppingBagIcon },
  { id: 'pickup', label: fulfillmentLabels.pickup, Icon: ShoppingBagIcon },
  { id: 'delivery', label: fulfillmentLabels.delivery, Icon: TruckIcon },
];

interface FilterRowProps extends Row {
  count?: number;
  selected: boolean;
  onPress(id: Row['id']): void;
}

const FilterRow = memo(function FilterRow({ id, label, Icon, count, selected, onPress }: FilterRowProps) {
  const { colors } = useTheme();
  const ink = selected ? '#FFFFFF' : colors.primaryText;
  const hasBadge = count !== undefined && (selected || id === 'urgent' || id === 'unpaid');
  const isAlarm = id === 'urgent' && Boolean(count);
  return (
    <Touchable
      aria-label={count === undefined ? label : `${label}, ${count} orders`}
      aria-selected={selected}
      onPress={() => onPress(id)}
      style={[layout.row, styles.row, selected && styles.selected]}
    >
      <Icon size={19} color={ink} />
      <Text weight="medium" color={ink}>
        {label}
      </Text>
      {hasBadge && (
        <View style={[layout.centered, styles.badge, isAlarm && styles.alarm]}>
          <Text size={13} weight="medium" color={isAlarm ? '#FFFFFF' : ink}>
            {count}
          </Text>
        </View>
      )}
    </Touchable>
  );
});

/** The type filters and, after them, the drafts. */
export function FilterRows({ tickets, selection, onSelect }: ControlsProps) {
  const press = useStableCallback((id: Row['id']) =>
    onSelect(id === 'drafts' ? { ...selection, drafts: true } : selectFilter(selection, id)),
  );
  return (
    <>
      {TYPE_FILTERS.map((row) => (
        <FilterRow
          {...row}
          key={row.id}
          count={ticketsUnder(tickets, selection.completed, row.id).length}
          selected={!selection.drafts && selection.filter === row.id}
          onPress={press}
        />
      ))}
      <FilterRow
        id="drafts"
        label="Drafts"
        Icon={WarningCircleIcon}
        selected={selection.drafts}
        onPress={press}
      />
    </>
  );
}

const styles = StyleSheet.create({
  row: { height: 40, gap: 10, paddingHorizontal: 12, borderRadius: 10 },
  selected: { backgroundColor: '#0059FF' },
  badge: { marginLeft: 'auto', minWidth: 24, height: 22, paddingHorizontal: 6, borderRadius: FULLY_ROUNDED },
  alarm: { backgroundColor: '#D91520' },
});
