import { ScrollView, View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { LoadingIndicator } from '@/ui/LoadingIndicator';
import { layout } from '@/ui/layout';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { SessionToastStack } from '@/ui/notices/SessionToastStack';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import type { NamedTable } from '../data/seatingApi';

interface SeparateTablesModalProps {
  tables: NamedTable[];
  busyTableId: string | null;
  onSelect(tableId: string): void;
  onClose(): void;
}

export function SeparateTablesModal({ tables, busyTableId, onSelect, onClose }: SeparateTablesModalProps) {
  const styles = useStyles();
  const option = { disabled: busyTableId !== null, style: [layout.centered, styles.option] };
  return (
    <PosModal visible onClose={() => option.disabled || onClose()}>
      <PosModalPanel style={styles.panel}>
        <View style={styles.heading}>
          <Text role="heading" size={16} weight="medium" align="center">
            Separate tables
          </Text>
          <Text color="secondaryText" align="center">
            Which table should the tickets be moved to?
          </Text>
        </View>
        <ScrollView style={styles.list}>
          {tables.map(({ id, name }) => (
            <Touchable key={id} {...option} aria-label={name} onPress={() => onSelect(id)}>
              {id === busyTableId ? <LoadingIndicator /> : <Text>{name}</Text>}
            </Touchable>
          ))}
        </ScrollView>
        <Touchable {...option} onPress={onClose}>
          <Text color="#FF4D00">Cancel</Text>
        </Touchable>
      </PosModalPanel>
      <SessionToastStack />
    </PosModal>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  panel: { width: 380, maxWidth: '100%', maxHeight: '90%', borderRadius: 22 },
  heading: { gap: 6, padding: 20 },
  list: { flexGrow: 0, flexShrink: 1 },
  option: { minHeight: 56, borderTopWidth: 1, borderColor: colors.elevatedDivider },
}));
