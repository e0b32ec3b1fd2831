import { StyleSheet, View } from 'react-native';
import { type ConfigurableModifierGroup, requiredSelectionMinimum } from '@/menu/model/configurableItem';
import { DragScrollView } from '@/platform/scrolling';
import { layout } from '@/ui/layout';
import { usePosModalAppearance } from '@/ui/modals/posModalAppearance';
import { SmallText, Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { HEADER_HEIGHT } from '../../model/editor/editorLayout';
import { groupRuleText, isGroupSatisfied } from '../../model/editor/modifierRules';
import { Backdrop } from '../Backdrop';
import { BackControl, HEADER_PADDING, HEADER_SIDE_WIDTH } from '../ConfigurationModalHeader';
import { editorColors } from '../editorColors';
import { SelectionRows } from './rows/SelectionRows';
import { SelectedMark } from './SelectedMark';
import type { Editor } from './useEditorState';

interface GroupPageProps {
  editor: Editor;
  group: ConfigurableModifierGroup;
  /** A nested editor lies on top. */
  covered: boolean;
}

function RequirementStatus({ satisfied }: { satisfied: boolean }) {
  const styles = useStyles();
  if (satisfied) return <SelectedMark />;
  return (
    <Text size={13} weight="medium" color="#FFFFFF" style={styles.badge}>
      Must select
    </Text>
  );
}

/** All the options of a collapsed group, on a card of their own. */
export function GroupPage({ editor, group, covered }: GroupPageProps) {
  const styles = useStyles();
  const { backdropColor: _, ...look } = usePosModalAppearance({ opaque: true });
  const close = () => editor.actions.showGroupPage(null);
  return (
    <View aria-hidden={covered} style={[StyleSheet.absoluteFill, layout.centered, styles.window]}>
      <Backdrop onPress={close} />
      <View role="dialog" aria-label={group.title} style={[look, styles.card]}>
        <View style={[layout.row, styles.header]}>
          <BackControl label="Back to item" onPress={close} />
          <View style={[layout.fill, layout.centered]}>
            <Text size={16} weight="medium" numberOfLines={1}>
              {group.title}
            </Text>
            <SmallText size={13}>{groupRuleText(group)}</SmallText>
          </View>
          <View style={styles.status}>
            {requiredSelectionMinimum(group) > 0 && (
              <RequirementStatus satisfied={isGroupSatisfied(editor.state, group)} />
            )}
          </View>
        </View>
        <DragScrollView contentContainerStyle={styles.list}>
          <SelectionRows editor={editor} group={group} options={group.options} />
        </DragScrollView>
      </View>
    </View>
  );
}

const useStyles = themedStyles(({ colors, mode }) => ({
  window: { padding: 24 },
  card: { width: 525, maxWidth: '100%', maxHeight: '100%', borderRadius: 20, overflow: 'hidden' },
  header: {
    height: HEADER_HEIGHT,
    paddingHorizontal: HEADER_PADDING,
    borderBottomWidth: 1,
    borderColor: editorColors[mode].divider,
  },
  status: { width: HEADER_SIDE_WIDTH, alignItems: 'flex-end' },
  badge: { paddingHorizontal: 9, paddingVertical: 4, borderRadius: 7, backgroundColor: colors.negativeColor },
  list: { padding: 8 },
}));
