import { StyleSheet, View } from 'react-native';
import { useStore } from '@/lib/useStore';
import { useAuth } from '@/session/view/useAuth';
import { type NewOrderType, newOrderTypeLabels } from '@/tabs/model/tabTypes';
import { PosActionMenuPanel } from '@/ui/modals/PosActionMenuPanel';
import type { NewTabForm } from '../../data/new-tab/newTabForm';

const ORDER_TYPES = Object.keys(newOrderTypeLabels) as NewOrderType[];
const NEEDS_FLOOR: NewOrderType[] = ['dine_in_full_service', 'quick_tab'];

interface OrderTypeMenuProps {
  form: NewTabForm;
  converting: boolean;
  currentOrderType?: NewOrderType;
}

export function OrderTypeMenu({ form, converting, currentOrderType }: OrderTypeMenuProps) {
  const hasFloor = useAuth((state) => state.reservationsEnabled);
  const busyKey = useStore(form.state, (state) => state.busyKey);
  const offered = ORDER_TYPES.filter(
    (key) => key !== currentOrderType && (hasFloor || !NEEDS_FLOOR.includes(key)),
  );
  const options = offered.map((key) => ({
    key,
    label: key === 'dine_in' && !hasFloor ? 'Eat here' : newOrderTypeLabels[key],
    onPress: () => form.choose(key),
  }));
  return (
    <View style={styles.margin}>
      <PosActionMenuPanel
        title={converting ? 'Change order type' : undefined}
        options={options}
        busyKey={busyKey}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  margin: { maxWidth: '100%', padding: 20 },
});
