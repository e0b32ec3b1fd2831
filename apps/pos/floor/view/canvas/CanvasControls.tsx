/*
 * Draws the bar of buttons that floats over the canvas and switches the mode or changes the view.
 * It holds no state: the zoom and the mode come in as props, and a press goes out through a
 * callback, so the bar changes only when its owner passes new props. The buttons share one
 * component for their look, disabled state and accessible name.
 */
import type { Icon } from 'phosphor-react-native';
import { CornersOutIcon } from 'phosphor-react-native/src/icons/CornersOut';
import { CursorIcon } from 'phosphor-react-native/src/icons/Cursor';
import { HandIcon } from 'phosphor-react-native/src/icons/Hand';
import { MinusIcon } from 'phosphor-react-native/src/icons/Minus';
import { PlusIcon } from 'phosphor-react-native/src/icons/Plus';
import { View } from 'react-native';
import { Pressable } from '@/ui/buttons/Pressable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';

/**
 * Handed to `onZoom` with a sign, negative to zoom out. The owner applies it to the camera.
 */
const ZOOM_STEP = 0.1;

interface CanvasButtonProps {
  /**
   * For screen readers. It is not drawn, so it is the one name that a button with just an icon
   * has.
   */
  label: string;
  icon?: Icon;
  text?: string;
  /**
   * Gives the same lit background as a press, but lasting.
   */
  selected?: boolean;
  disabled: boolean;
  onPress(): void;
}

/**
 * `icon` is renamed with a capital because JSX takes a lower-case tag for a built-in element and
 * not for a variable.
 */
function CanvasButton({ label, icon: Glyph, text, selected = false, disabled, onPress }: CanvasButtonProps) {
  const styles = useStyles();
  const { colors } = useTheme();
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-selected={selected}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        layout.centered,
        styles.button,
        (selected || pressed) && styles.lit,
        disabled && styles.disabled,
      ]}
    >
      {Glyph && <Glyph size={18} color={colors.primaryText} />}
      {text && (
        <Text size={12} align="center" style={styles.text}>
          {text}
        </Text>
      )}
    </Pressable>
  );
}

interface CanvasControlsProps {
  /**
   * 1 stands for 100%. The reset button rounds it for display, so 1.046 reads 105% while the zoom
   * itself is untouched.
   */
  zoom: number;
  disabled: boolean;
  placing: boolean;
  /**
   * Receives the mode to change to, not the present one.
   */
  onPlacing(placing: boolean): void;
  onZoom(step: number): void;
  onReset(): void;
  onFit(): void;
}

/**
 * On the mode button the label names what a press will do, while the icon and the lit background
 * show the mode in force.
 */
export function CanvasControls({
  zoom,
  disabled,
  placing,
  onPlacing,
  onZoom,
  onReset,
  onFit,
}: CanvasControlsProps) {
  const styles = useStyles();
  return (
    <View style={styles.bar}>
      <CanvasButton
        label={placing ? 'Switch to pan mode' : 'Switch to placement mode'}
        icon={placing ? CursorIcon : HandIcon}
        selected={placing}
        disabled={disabled}
        onPress={() => onPlacing(!placing)}
      />
      <CanvasButton
        label="Zoom out"
        icon={MinusIcon}
        disabled={disabled}
        onPress={() => onZoom(-ZOOM_STEP)}
      />
      <CanvasButton
        label="Reset view"
        text={`${Math.round(zoom * 100)}%`}
        disabled={disabled}
        onPress={onReset}
      />
      <CanvasButton label="Zoom in" icon={PlusIcon} disabled={disabled} onPress={() => onZoom(ZOOM_STEP)} />
      <CanvasButton label="Fit room" icon={CornersOutIcon} disabled={disabled} onPress={onFit} />
    </View>
  );
}

/**
 * The bar is placed against its parent, which therefore has to cover the canvas. The minimum text
 * width, with its margins and the button's padding, keeps the percentage button at least 59 wide,
 * so short values do not shrink it.
 */
const useStyles = themedStyles(({ colors }) => ({
  bar: {
    position: 'absolute',
    right: 14,
    bottom: 14,
    flexDirection: 'row',
    gap: 1,
    padding: 5,
    borderWidth: 1,
    borderRadius: 12,
    borderColor: colors.primaryBorder,
    backgroundColor: colors.foreground,
    boxShadow: '0 2px 6px rgba(0,0,0,0.12)',
  },
  button: { height: 42, minWidth: 42, paddingHorizontal: 8, borderRadius: 7 },
  text: { minWidth: 35, marginHorizontal: 4 },
  lit: { backgroundColor: colors.subtleSurface },
  disabled: { opacity: 0.35 },
}));
