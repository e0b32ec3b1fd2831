import { memo, useCallback, useEffect, useRef } from 'react';
import { ScrollView, View } from 'react-native';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';
import { TabItemContent } from '@/tabs/view/TabItemContent';
import { tabItemStyles } from '@/tabs/view/tabStyles';
import { Pressable } from '@/ui/buttons/Pressable';
import { useRowStyles } from './rowStyles';

interface RowProps {
  currency: string;
  disabled: boolean;
  onPress(line: TabDraftItem): void;
}

interface TabItemRowProps extends RowProps {
  line: TabDraftItem;
  selected: boolean;
  /** The same dish has been added once more. */
  onMore(row: View | null): void;
}

const TabItemRow = memo(function TabItemRow(props: TabItemRowProps) {
  const { line, currency, selected, disabled, onPress, onMore } = props;
  const styles = useRowStyles();
  const row = useRef<View>(null);
  const shownQuantity = useRef(line.quantity);
  useEffect(() => {
    if (line.quantity > shownQuantity.current) onMore(row.current);
    shownQuantity.current = line.quantity;
  }, [line.quantity, onMore]);
  return (
    <View ref={row} style={styles.row}>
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

/** Starts at the top, and brings each dish that is added into view: staff who see no change would add it again. */
export const OrderLines = memo(function OrderLines({
  lines,
  selectedId,
  ...row
}: RowProps & { lines: TabDraftItem[]; selectedId: string | null }) {
  const list = useRef<ScrollView>(null);
  const content = useRef<View>(null);
  const laidOutCount = useRef(lines.length);

  function revealAddedLine() {
    if (lines.length > laidOutCount.current) list.current?.scrollToEnd({ animated: false });
    laidOutCount.current = lines.length;
  }

  const reveal = useCallback((line: View | null) => {
    if (!content.current) return;
    line?.measureLayout(content.current, (_x, y) => list.current?.scrollTo({ y, animated: false }));
  }, []);

  return (
    <ScrollView
      ref={list}
      onContentSizeChange={revealAddedLine}
      nestedScrollEnabled
      showsVerticalScrollIndicator={false}
    >
      <View ref={content}>
        {lines.map((line) => (
          <TabItemRow key={line.id} line={line} selected={line.id === selectedId} onMore={reveal} {...row} />
        ))}
      </View>
    </ScrollView>
  );
});
