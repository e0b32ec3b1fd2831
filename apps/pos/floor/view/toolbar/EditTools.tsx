/*
 * Shows the editing buttons of the toolbar and widens their row when a delete button is needed.
 * Each tool gets a step that says whether it can run and what to call, and the shared disabled
 * flag overrides them all. One availability flag drives both the row's width and the reveal of the
 * delete button, so the space and the button come and go together.
 */
import { ArrowUUpLeftIcon } from 'phosphor-react-native/src/icons/ArrowUUpLeft';
import { ArrowUUpRightIcon } from 'phosphor-react-native/src/icons/ArrowUUpRight';
import { CopyIcon } from 'phosphor-react-native/src/icons/Copy';
import { TrashIcon } from 'phosphor-react-native/src/icons/Trash';
import { StyleSheet } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { GlassButton } from '@/ui/buttons/GlassButton';
import { layout } from '@/ui/layout';
import { useTheme } from '@/ui/theme/useTheme';
import { Reveal, useRevealProgress } from './Reveal';
import { IconTool, TOOLBAR_GLASS } from './toolbarParts';

const WIDTH = 144;
const DELETE_WIDTH = 41;

interface Step {
  available: boolean;
  take(): void;
}

interface EditToolsProps {
  undo: Step;
  redo: Step;
  duplicate: Step;
  remove: Step;
  removeLabel: string;
  disabled: boolean;
}

/** Undo, redo and duplicate, making room for the delete button while something is selected. */
export function EditTools({ undo, redo, duplicate, remove, removeLabel, disabled }: EditToolsProps) {
  const { colors } = useTheme();
  const progress = useRevealProgress(remove.available);
  // The row grows from 144 at progress 0 to 185 at progress 1. The delete button is positioned
  // absolutely at the right edge and takes no room of its own, so this width has to make it; the
  // added 41 leaves 6 beside the 35 wide button.
  const width = useAnimatedStyle(() => ({ width: WIDTH + DELETE_WIDTH * progress.get() }));
  const toolOf = ({ available, take }: Step) => ({ enabled: available && !disabled, onPress: take });
  return (
    <Animated.View style={[layout.row, styles.tools, width]}>
      <IconTool icon={ArrowUUpLeftIcon} label="Undo" {...toolOf(undo)} />
      <IconTool icon={ArrowUUpRightIcon} label="Redo" {...toolOf(redo)} />
      <IconTool icon={CopyIcon} label="Duplicate selection" {...toolOf(duplicate)} />
      <Reveal shown={remove.available} disabled={disabled} style={styles.remove}>
        <GlassButton
          {...TOOLBAR_GLASS}
          aria-label={removeLabel}
          width={35}
          backgroundColor={colors.negativeColor}
          disabled={disabled || !remove.available}
          onPress={remove.take}
        >
          <TrashIcon size={20} color="#FFFFFF" />
        </GlassButton>
      </Reveal>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  tools: { gap: 8, paddingLeft: 4 },
  remove: { position: 'absolute', right: 0 },
});
