/*
 * Builds the summary column: a header with quantity, title and item total, the list of changes,
 * the note and discount controls, and the main button. Totals are computed once per render and
 * handed down, so the header, the controls and the button agree. What the button says and does
 * depends on the editor's stage and on whether a group still needs selections.
 */
import { View } from 'react-native';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { PosButton } from '@/ui/buttons/PosButton';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { COLUMN_HEADER_HEIGHT } from '../../../model/editor/editorLayout';
import { editorTotals } from '../../../model/editor/editorPricing';
import { editorGroups } from '../../../model/editor/editorState';
import { unfinishedGroup } from '../../../model/editor/modifierRules';
import { editorColors } from '../../editorColors';
import { SummaryControls, type SummaryControlsProps } from './SummaryControls';
import { SummaryLines } from './SummaryLines';

interface SummaryPanelProps extends SummaryControlsProps {
  /**
   * Compared with CRAMPED_BELOW: at 339 the panel is cramped, at 340 it is not.
   */
  height: number;
  finishLabel: string;
  onFinish(): void;
}

/** Under a tall deck in a low window, what the panel says twice makes room for the item's changes. */
const CRAMPED_BELOW = 340;

/**
 * Picks the button's label and action, and the first case that fits wins. onFinish is reachable
 * only once unfinishedGroup finds nothing left to complete.
 */
function mainButton({ editor: { state, actions }, finishLabel, onFinish }: SummaryPanelProps) {
  // An item without groups skips this step, so it can be finished straight from the tweaks stage.
  if (state.stage === 'tweaks' && editorGroups(state).length > 0) {
    const modifyFurther = () => actions.showStage('modifiers');
    return { label: 'Next', onPress: modifyFurther };
  }
  const unfinished = unfinishedGroup(state);
  if (!unfinished) return { label: finishLabel, onPress: onFinish };
  const showIt = () => actions.bringIntoView(unfinished);
  // The button stays pressable while it waits. Pressing it leads to the group that still needs a
  // choice, and isWaiting only fades the footer.
  return { label: 'Complete required selections', isWaiting: true, onPress: showIt };
}

/** The line as it stands, and the button that finishes it. */
export function SummaryPanel(props: SummaryPanelProps) {
  const { state, currency } = props.editor;
  const styles = useStyles();
  const totals = editorTotals(state);
  // isWaiting is split off because it styles the footer; the rest is spread onto the button as its
  // props.
  const { isWaiting, ...button } = mainButton(props);
  const cramped = props.height < CRAMPED_BELOW;
  return (
    <View style={styles.panel}>
      <View style={[layout.row, styles.header]}>
        <Text weight="medium" numberOfLines={1} style={layout.fill}>
          {state.quantity}x {state.item.title}
        </Text>
        <Text weight="medium">{formatMinorCurrency(totals.itemTotalMinor, currency)}</Text>
      </View>
      <View style={styles.body}>
        <SummaryLines editor={props.editor} cramped={cramped} />
        <SummaryControls {...props} totals={totals} cramped={cramped} />
      </View>
      <View style={[styles.footer, isWaiting && styles.waiting]}>
        <PosButton {...button} value={formatMinorCurrency(totals.totalMinor, currency)} />
      </View>
    </View>
  );
}

const useStyles = themedStyles(({ mode }) => ({
  panel: { flex: 1, borderLeftWidth: 1, borderColor: editorColors[mode].divider },
  header: {
    height: COLUMN_HEADER_HEIGHT,
    paddingHorizontal: 16,
    gap: 12,
    borderBottomWidth: 1,
    borderColor: editorColors[mode].divider,
  },
  // However little room the deck leaves, the button stays whole.
  body: { flex: 1, overflow: 'hidden' },
  footer: { height: 70, padding: 10 },
  waiting: { opacity: 0.5 },
}));
