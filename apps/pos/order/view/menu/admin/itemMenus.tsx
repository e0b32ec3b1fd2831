import { ScrollView } from 'react-native';
import type { ItemView } from '@/menu/model/menuViews';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';

type Row = { id: string; title: string; onPress(): void };

interface ItemMenuProps {
  rows: Row[];
  onClose(): void;
}

function ItemMenu({ rows, onClose }: ItemMenuProps) {
  const styles = useStyles();
  return (
    <PosModal visible onClose={onClose}>
      <PosModalPanel style={styles.panel}>
        <ScrollView style={styles.list}>
          {rows.map(({ id, title, onPress }, index) => (
            <Touchable
              key={id}
              onPress={onPress}
              style={[layout.centered, styles.row, index > 0 && styles.divided]}
            >
              <Text size={16} align="center">
                {title}
              </Text>
            </Touchable>
          ))}
        </ScrollView>
      </PosModalPanel>
    </PosModal>
  );
}

interface ItemActionMenuProps {
  item: ItemView;
  onAvailabilityToggle(): void;
  onEditName(): void;
  onEditPrice(): void;
  onArrange(): void;
  onClose(): void;
}

export function ItemActionMenu({
  item,
  onAvailabilityToggle,
  onEditName,
  onEditPrice,
  onArrange,
  onClose,
}: ItemActionMenuProps) {
  const rows = [
    {
      id: 'stock',
      title: item.status === 'out_of_stock' ? 'Restore item' : '86 item',
      onPress: onAvailabilityToggle,
    },
    { id: 'name', title: 'Edit name', onPress: onEditName },
    { id: 'price', title: 'Edit price', onPress: onEditPrice },
    { id: 'arrange', title: 'Arrange view', onPress: onArrange },
  ];
  return <ItemMenu rows={rows} onClose={onClose} />;
}

interface ItemPriceChoiceMenuProps<Choice> {
  choices: Choice[];
  onSelect(choice: Choice): void;
  onClose(): void;
}

export function ItemPriceChoiceMenu<Choice extends Omit<Row, 'onPress'>>({
  choices,
  onSelect,
  onClose,
}: ItemPriceChoiceMenuProps<Choice>) {
  return (
    <ItemMenu
      rows={choices.map((choice) => ({ ...choice, onPress: () => onSelect(choice) }))}
      onClose={onClose}
    />
  );
}

const useStyles = themedStyles(({ colors }) => ({
  panel: {
    width: 330,
    borderRadius: 20,
    borderWidth: 1,
    borderColor: colors.elevatedBorder,
    backgroundColor: colors.secondaryBackground,
  },
  list: { maxHeight: 400 },
  row: { minHeight: 56, paddingHorizontal: 16 },
  divided: { borderTopWidth: 1, borderColor: colors.elevatedDivider },
}));
