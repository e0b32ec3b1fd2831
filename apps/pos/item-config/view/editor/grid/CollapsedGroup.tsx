import { PlusIcon } from 'phosphor-react-native/src/icons/Plus';
import type { ConfigurableModifierGroup } from '@/menu/model/configurableItem';
import { DragScrollView } from '@/platform/scrolling';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { quantityOf } from '../../../model/editor/editorState';
import { editorColors } from '../../editorColors';
import { SelectionRows } from '../rows/SelectionRows';
import type { Editor } from '../useEditorState';

/** A long group in one column: only what is chosen, or a button to its page. */
export function CollapsedGroup({ editor, group }: { editor: Editor; group: ConfigurableModifierGroup }) {
  const { colors } = useTheme();
  const styles = useStyles();
  const chosen = group.options.filter((option) => quantityOf(editor.state, option) > 0);
  return (
    <DragScrollView style={styles.body} contentContainerStyle={styles.content}>
      {chosen.length > 0 ? (
        <SelectionRows editor={editor} group={group} options={chosen} opensPage />
      ) : (
        <Touchable
          onPress={() => editor.actions.showGroupPage(group.id)}
          style={[layout.centered, styles.button]}
        >
          <PlusIcon size={18} color={colors.iconColor} />
          <Text weight="medium" style={layout.shrink}>
            Select {group.title}
          </Text>
        </Touchable>
      )}
    </DragScrollView>
  );
}

const useStyles = themedStyles(({ colors, mode }) => ({
  body: { flex: 1, borderRightWidth: 1, borderColor: editorColors[mode].divider },
  content: { padding: 5 },
  button: {
    minHeight: 60,
    flexDirection: 'row',
    gap: 8,
    paddingHorizontal: 12,
    borderRadius: 15,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderColor: colors.secondaryText,
  },
}));
