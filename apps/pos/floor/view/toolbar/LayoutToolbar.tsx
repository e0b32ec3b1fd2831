/*
 * Lays out the layout editor's toolbar and decides what its buttons act on. The middle section
 * shows drawing controls while a shape is being drawn, point controls when a shape is selected,
 * and table controls otherwise. Undo, redo and save go to the canvas as actions during a drawing
 * and to the editor's own callbacks the rest of the time. All state comes in through props, and
 * the disabled flag, which the save button words as saving, also turns off exit.
 */
import { SignOutIcon } from 'phosphor-react-native/src/icons/SignOut';
import { View } from 'react-native';
import { GlassButton } from '@/ui/buttons/GlassButton';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import type { DrawingAction, DrawingState } from '../../model/canvas/drawingCommand';
import { type AddChoice, AddMenu } from './AddMenu';
import { EditTools } from './EditTools';
import { DrawingControls, PointControls } from './ShapeControls';
import { TableControls, type TableControlsProps } from './TableControls';
import { Divider, TOOLBAR_GLASS, useToolbarGap, useToolbarWords } from './toolbarParts';

interface LayoutToolbarProps extends TableControlsProps {
  shapeId: string | undefined;
  /**
   * Above zero, the point controls are shown. It matters only while a shape is selected and none
   * is being drawn.
   */
  selectedPointCount: number;
  drawing: DrawingState;
  canUndo: boolean;
  canRedo: boolean;
  onAdd(kind: AddChoice): void;
  onDelete(id: string): void;
  onUndo(): void;
  onRedo(): void;
  /** Whatever the canvas carries out: drawing, point editing and duplicating. */
  onDrawingAction(action: DrawingAction): void;
  /**
   * Not called during a drawing: the save button then sends the save action to the canvas instead.
   */
  onSave(): void;
  onExit(): void;
}

/** The layout editor's top bar. While a shape is being drawn, undo, redo and save act on that shape. */
export function LayoutToolbar(props: LayoutToolbarProps) {
  const { table, shapeId, drawing, disabled, onDrawingAction } = props;
  const styles = useStyles();
  const { colors, mode } = useTheme();
  const gap = useToolbarGap();
  const hasWords = useToolbarWords();
  // Serves tables and shapes alike, since delete takes only an id. With neither selected,
  // duplicate and delete are unavailable.
  const selectedId = table?.id ?? shapeId ?? '';
  const canFinish = drawing.count >= 2;
  // Outside a drawing only the disabled flag blocks saving. During one the count must also reach
  // 2: at 1 the button is off and dimmed, at 2 it can send the save action.
  const canSave = !disabled && (!drawing.active || canFinish);
  // Wraps a canvas action in the same pair of availability and callback that the editor's own undo
  // and redo use, so the tools need not know which of the two they drive.
  const onCanvas = (action: DrawingAction, available: boolean) => ({
    available,
    take: () => onDrawingAction(action),
  });

  return (
    <View role="toolbar" style={[layout.row, styles.bar, { gap }]}>
      <AddMenu disabled={disabled || drawing.active} onAdd={props.onAdd} />
      <Divider />
      <View style={styles.selection}>
        {drawing.active ? (
          <DrawingControls canFinish={canFinish} disabled={disabled} onAction={onDrawingAction} />
        ) : shapeId ? (
          <PointControls
            shown={props.selectedPointCount > 0}
            disabled={disabled}
            onAction={onDrawingAction}
          />
        ) : (
          <TableControls
            table={table}
            disabled={disabled}
            onLabel={props.onLabel}
            onSeating={props.onSeating}
          />
        )}
      </View>
      <Divider />
      <EditTools
        undo={
          drawing.active
            ? onCanvas('undo', drawing.count > 0)
            : { available: props.canUndo, take: props.onUndo }
        }
        redo={
          drawing.active
            ? onCanvas('redo', drawing.redoCount > 0)
            : { available: props.canRedo, take: props.onRedo }
        }
        duplicate={onCanvas('duplicate', !!selectedId && !drawing.active)}
        remove={{ available: !!selectedId, take: () => props.onDelete(selectedId) }}
        removeLabel={shapeId ? 'Delete shape' : 'Delete table'}
        disabled={disabled}
      />
      <Divider />
      <View style={!canSave && !disabled && styles.dimmed}>
        <GlassButton
          {...TOOLBAR_GLASS}
          aria-label="Save layout"
          width={120}
          disabled={!canSave}
          onPress={() => (drawing.active ? onDrawingAction('save') : props.onSave())}
        >
          <Text weight="medium" color="onPrimaryButton">
            {disabled ? 'Saving…' : 'Save layout'}
          </Text>
        </GlassButton>
      </View>
      <View style={disabled && styles.dimmed}>
        <GlassButton
          {...TOOLBAR_GLASS}
          aria-label="Exit layout editing"
          width={hasWords ? 80 : 40}
          backgroundColor={mode === 'dark' ? 'rgba(255,255,255,0.10)' : 'rgba(255,255,255,0.5)'}
          disabled={disabled}
          onPress={props.onExit}
        >
          <SignOutIcon size={18} color={colors.primaryText} />
          {hasWords && (
            <Text weight="medium" style={styles.exitText}>
              Exit
            </Text>
          )}
        </GlassButton>
      </View>
    </View>
  );
}

/**
 * The selection part takes the width left by the other groups and clips its overflow. Dimming is
 * for save during a drawing that is still too short and for exit while disabled; a disabled save
 * gets none here and shows its Saving… text instead.
 */
const useStyles = themedStyles(({ colors }) => ({
  bar: {
    height: 60,
    paddingHorizontal: 20,
    overflow: 'hidden',
    borderBottomWidth: 1,
    borderBottomColor: colors.tabHeaderBorder,
    backgroundColor: colors.background,
  },
  selection: { flex: 1, paddingLeft: 6, overflow: 'hidden' },
  dimmed: { opacity: 0.4 },
  exitText: { marginLeft: 6 },
}));
