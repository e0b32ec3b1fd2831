/*
 * Draws the undo, redo, zoom and fit buttons that float over the receipt. It keeps no state: the
 * parent supplies the zoom and the history flags, and each press goes back through a callback.
 * `OverlayPill` is the opaque backing, exported so that other controls over the canvas can have
 * the same one.
 */
import { ArrowClockwiseIcon } from 'phosphor-react-native/src/icons/ArrowClockwise';
import { ArrowCounterClockwiseIcon } from 'phosphor-react-native/src/icons/ArrowCounterClockwise';
import { CornersOutIcon } from 'phosphor-react-native/src/icons/CornersOut';
import { MinusIcon } from 'phosphor-react-native/src/icons/Minus';
import { PlusIcon } from 'phosphor-react-native/src/icons/Plus';
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { FULLY_ROUNDED, layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { IconButton } from '../controls/buttons';

/**
 * Added to or taken from the zoom by the sign passed to `onZoom`, where 1 is full size.
 */
const ZOOM_STEP = 0.1;

/**
 * Kept separate from the toolbar's own props so that the canvas can accept these four and spread
 * them through without using them itself.
 */
export interface HistoryButtons {
  canUndo: boolean;
  canRedo: boolean;
  onUndo(): void;
  onRedo(): void;
}

interface CanvasToolbarProps extends HistoryButtons {
  zoom: number;
  /**
   * Gets a signed step, not the zoom to reach; the canvas works out the new camera.
   */
  onZoom(step: number): void;
  onFit(): void;
}

/** Backs a control, which would be unreadable whenever the white sheet slid beneath it. */
export function OverlayPill({ children }: { children: ReactNode }) {
  return <View style={useStyles().backing}>{children}</View>;
}

/**
 * The label is rounded to whole percent, so a zoom of 0.547 reads 55%. The zoom buttons are not
 * disabled at any value here.
 */
export function CanvasToolbar({ canUndo, canRedo, onUndo, onRedo, zoom, onZoom, onFit }: CanvasToolbarProps) {
  const styles = useStyles();
  return (
    <OverlayPill>
      <View style={[layout.row, styles.toolbar]}>
        <IconButton
          label="Undo"
          icon={ArrowCounterClockwiseIcon}
          disabled={!canUndo}
          onPress={onUndo}
          style={styles.button}
        />
        <IconButton
          label="Redo"
          icon={ArrowClockwiseIcon}
          disabled={!canRedo}
          onPress={onRedo}
          style={styles.button}
        />
        <View style={styles.divider} />
        <IconButton
          label="Zoom out"
          icon={MinusIcon}
          onPress={() => onZoom(-ZOOM_STEP)}
          style={styles.button}
        />
        <Text size={14} align="center" style={styles.zoom}>{`${Math.round(zoom * 100)}%`}</Text>
        <IconButton label="Zoom in" icon={PlusIcon} onPress={() => onZoom(ZOOM_STEP)} style={styles.button} />
        <View style={styles.divider} />
        <IconButton label="Fit receipt" icon={CornersOutIcon} onPress={onFit} style={styles.button} />
      </View>
    </OverlayPill>
  );
}

/**
 * The height of 40 less 3 of padding on both sides leaves 34 for the buttons of 32. The minimum
 * width of the zoom text keeps its neighbours from shifting between, say, 55% and 100%.
 */
const useStyles = themedStyles(({ colors }) => ({
  backing: { borderRadius: FULLY_ROUNDED, backgroundColor: colors.secondaryBackground },
  toolbar: {
    height: 40,
    gap: 2,
    padding: 3,
    borderRadius: FULLY_ROUNDED,
    backgroundColor: colors.subtleSurface,
  },
  button: { width: 32, height: 32 },
  divider: { width: 1, height: 18, marginHorizontal: 3, backgroundColor: colors.mutedIndicator },
  zoom: { minWidth: 48 },
}));
