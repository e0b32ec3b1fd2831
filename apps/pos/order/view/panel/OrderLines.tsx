import { memo, useRef } from 'react';
import { Pressable, ScrollView, View } from 'react-native';
import type { TabDraftItem } from '@/item-config/model/tabDraftItem';
import { TabItemContent } from '@/tabs/view/TabItemContent';
import { tabItemStyles } from '@/tabs/view/tabStyles';
import { useRowStyles } from './rowStyles';

interface RowProps {
  currency: string;
  disabled: boolean;
  onPress(line: TabDraftItem): void;
}

const TabItemRow = memo(function TabItemRow(props: RowProps & { line: TabDraftItem; selected: boolean }) {
  const { line, currency, selected, disabled, onPress } = props;
  const styles = useRowStyles();
  return (
    <View style={styles.row}>
      <Pressable
        role="button"
        aria-label={`Actions for ${line.title}`}
        accessibilityHint="Edit, delete, discount, or rush this item."
        disabled={disabled}
        onPress={() => onPress(line)}
        style={({ pressed }) => [tabItemStyles.lineItemButton, (selected || pressed) && styles.highlighted]}
      >
        <TabItemContent item={line} currency={currency} />
      </Pressable>
    </View>
  );
});

/** Starts at the top, and brings each line that is added into view. */
export const OrderLines = memo(function OrderLines({
  lines,
  selectedId,
  ...row
}: RowProps & { lines: TabDraftItem[]; selectedId: string | null }) {
  const list = useRef<ScrollView>(null);
  const laidOutCount = useRef(lines.length);

  function revealAddedLine() {
    if (lines.length > laidOutCount.current) list.current?.scrollToEnd({ animated: false });
    laidOutCount.current = lines.length;
  }

  return (
    <ScrollView
      ref={list}
      onContentSizeChange={revealAddedLine}
      nestedScrollEnabled
      showsVerticalScrollIndicator={false}
    >
      {lines.map((line) => (
        <TabItemRow key={line.id} line={line} selected={line.id === selectedId} {...row} />
      ))}
    </ScrollView>
  );
});
