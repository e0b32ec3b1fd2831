import { StyleSheet, View } from 'react-native';
import { ItemQuantityLever } from '@/item-config/view/ItemQuantityLever';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';

interface TabItemQuantityModalProps {
  visible: boolean;
  quantity: number;
  onQuantityChange(quantity: number): void;
  onRemove(): void;
  onClose(): void;
}

/** All there is to edit on a line whose item has no choices. */
export function TabItemQuantityModal({
  visible,
  quantity,
  onQuantityChange,
  onRemove,
  onClose,
}: TabItemQuantityModalProps) {
  return (
    <PosModal visible={visible} onClose={onClose}>
      <View style={styles.area}>
        <PosModalPanel>
          <ItemQuantityLever
            embedded
            quantity={quantity}
            onQuantityChange={onQuantityChange}
            onDismiss={onRemove}
          />
        </PosModalPanel>
      </View>
    </PosModal>
  );
}

const styles = StyleSheet.create({
  area: { position: 'absolute', top: 64, left: 0, right: 0, alignItems: 'center', pointerEvents: 'box-none' },
});
