/*
 * Lists the changes made to the item, or shows a placeholder when there are none. The lines are
 * derived from the editor state on each render, so they follow every edit without being stored
 * separately. Nested lines are indented, smaller and in the secondary colour, which sets them
 * under the line they belong to.
 */
import { ListBulletsIcon } from 'phosphor-react-native/src/icons/ListBullets';
import { StyleSheet, View } from 'react-native';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { DragScrollView } from '@/platform/scrolling';
import { layout } from '@/ui/layout';
import { SmallText, Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { editorSummaryLines } from '../../../model/editor/editorSummary';
import type { Editor } from '../useEditorState';

/**
 * In a cramped panel only the short message remains; the icon and the explanation give up their
 * space.
 */
function NothingAdded({ cramped }: { cramped: boolean }) {
  const { colors } = useTheme();
  return (
    <View style={[layout.centered, styles.empty]}>
      {!cramped && <ListBulletsIcon size={28} color={colors.secondaryText} />}
      <Text weight="medium">No modifiers added</Text>
      {!cramped && (
        <Text size={13} color="secondaryText" align="center">
          {'Your changes to this item will be\nshown here as you modify it'}
        </Text>
      )}
    </View>
  );
}

/**
 * Prices are shown for the whole quantity: a unit price of 150 with a quantity of 3 appears as 450
 * minor units. A line whose unit price is zero shows its text alone.
 */
export function SummaryLines({ editor: { state, currency }, cramped }: { editor: Editor; cramped: boolean }) {
  const lines = editorSummaryLines(state);
  if (lines.length === 0) return <NothingAdded cramped={cramped} />;
  return (
    <DragScrollView
      role="list"
      accessibilityLabel="Changes to this item"
      style={layout.fill}
      contentContainerStyle={styles.list}
    >
      {lines.map(({ key, text, unitPriceMinor, nested }) => (
        <View key={key} role="listitem" style={[styles.line, nested && styles.nested]}>
          <Text
            size={nested ? 14 : 15}
            color={nested ? 'secondaryText' : 'primaryText'}
            numberOfLines={2}
            style={layout.fill}
          >
            {text}
          </Text>
          {unitPriceMinor > 0 && (
            <SmallText>{formatMinorCurrency(unitPriceMinor * state.quantity, currency)}</SmallText>
          )}
        </View>
      ))}
    </DragScrollView>
  );
}

/**
 * The placeholder clips its overflow, so in a low panel it cannot spill over the controls beneath
 * it.
 */
const styles = StyleSheet.create({
  empty: { flex: 1, gap: 4, overflow: 'hidden' },
  list: { paddingHorizontal: 16, paddingVertical: 12, gap: 8 },
  line: { flexDirection: 'row', gap: 12 },
  nested: { paddingLeft: 16 },
});
