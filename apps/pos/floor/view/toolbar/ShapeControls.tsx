import { CheckCircleIcon } from 'phosphor-react-native/src/icons/CheckCircle';
import { LinkBreakIcon } from 'phosphor-react-native/src/icons/LinkBreak';
import { XCircleIcon } from 'phosphor-react-native/src/icons/XCircle';
import { StyleSheet, View } from 'react-native';
import { layout } from '@/ui/layout';
import type { DrawingAction } from '../../model/canvas/drawingCommand';
import { Reveal } from './Reveal';
import { Divider, ShapeAction } from './toolbarParts';

interface ShapeControlsProps {
  disabled: boolean;
  onAction(action: DrawingAction): void;
}

export function DrawingControls({
  canFinish,
  disabled,
  onAction,
}: ShapeControlsProps & { canFinish: boolean }) {
  return (
    <View style={[layout.row, styles.actions]}>
      <ShapeAction
        icon={XCircleIcon}
        label="Cancel shape"
        enabled={!disabled}
        onPress={() => onAction('cancel')}
      />
      <ShapeAction
        icon={CheckCircleIcon}
        label="Finish shape"
        enabled={canFinish && !disabled}
        onPress={() => onAction('done')}
      />
    </View>
  );
}

export function PointControls({ shown, disabled, onAction }: ShapeControlsProps & { shown: boolean }) {
  const enabled = shown && !disabled;
  return (
    <Reveal shown={shown} disabled={disabled} style={[layout.row, styles.actions]}>
      <ShapeAction
        icon={LinkBreakIcon}
        label="Delete point"
        enabled={enabled}
        onPress={() => onAction('delete-point')}
      />
      <Divider />
      <ShapeAction
        icon={CheckCircleIcon}
        label="Finish shape"
        enabled={enabled}
        onPress={() => onAction('finish-points')}
      />
    </Reveal>
  );
}

const styles = StyleSheet.create({ actions: { gap: 20 } });
