import { StyleSheet, View } from 'react-native';
import type { Tab } from '@/tabs/model/tab';
import { useMeasuredSize } from '@/ui/useMeasuredSize';
import { gridColumns } from '../../model/ticketGrid';
import { DraftOrdersView } from './DraftOrdersView';

/** The floor plan's "Quick tabs": every open quick tab, with its prices. */
export function BarTabsView({ onMove }: { onMove(tab: Tab): void }) {
  const [{ width }, measure] = useMeasuredSize();
  return (
    <View onLayout={measure} style={styles.area}>
      {width > 0 && <DraftOrdersView {...gridColumns(width)} barOnly onMove={onMove} />}
    </View>
  );
}

const styles = StyleSheet.create({ area: { flex: 1, marginHorizontal: 16 } });
