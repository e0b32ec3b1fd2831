/*
 * Lays a coloured frame, a title tab and a few buttons over the floor while tables are being
 * picked. It keeps no state: the guest count, the busy flag and the confirm state come in as
 * props, and presses go straight back out through the callbacks. The stepper and the confirm
 * button appear only when their callbacks are given, while cancel is always there. Busy turns off
 * every button at once.
 */
import { StyleSheet, View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { TinySpinner } from '@/ui/buttons/TinySpinner';
import { Touchable, type TouchableProps } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { guestsLabel } from '../../model/tables/tableLabels';

const DEFAULT_TITLE = 'Select a table';
/**
 * The outline is drawn in a 140 by 28 box and stretched to the tab's size, so its proportions
 * change with the tab: at 190 by 24 it is wider and flatter.
 */
const TITLE_TAB = { height: 24, outline: 'M0 0H140L133 16Q128 28 116 28H24Q12 28 7 16Z' };
const MAX_GUESTS = 100;

interface TableSelectionOverlayProps {
  onCancel(): void;
  /** With `onGuestsChange`, shows the stepper. */
  guests?: number;
  onGuestsChange?(guests: number): void;
  busy?: boolean;
  title?: string;
  color?: string;
  onConfirm?(): void;
  confirmLabel?: string;
  confirmDisabled?: boolean;
}

function TitleTab({ title, color }: { title: string; color: string }) {
  const styles = useStyles();
  // Only the default title gets the narrow tab; any other text, however short or long, gets 190.
  const size = { width: title === DEFAULT_TITLE ? 128 : 190, height: TITLE_TAB.height };
  return (
    <View style={[layout.centered, styles.titleTab, size]}>
      <View style={layout.decoration}>
        <Svg {...size} viewBox="0 0 140 28" preserveAspectRatio="none">
          <Path d={TITLE_TAB.outline} fill={color} />
        </Svg>
      </View>
      <Text size={13} lineHeight={18} weight="medium" color="#FFFFFF">
        {title}
      </Text>
    </View>
  );
}

function GuestStepper({
  guests,
  busy,
  onChange,
}: {
  guests: number;
  busy: boolean;
  onChange(guests: number): void;
}) {
  const styles = useStyles();
  // Each button carries the count it would lead to and is disabled when that falls outside 1 to
  // 100. With 1 guest, fewer would give 0 and is off; with 100, more would give 101 and is off.
  const step = (label: string, sign: string, next: number) => (
    <Touchable
      aria-label={label}
      disabled={busy || next < 1 || next > MAX_GUESTS}
      onPress={() => onChange(next)}
      style={styles.step}
    >
      <Text size={18} lineHeight={18}>
        {sign}
      </Text>
    </Touchable>
  );
  return (
    <View style={[layout.row, styles.leading, styles.stepper]}>
      {step('Fewer guests', '−', guests - 1)}
      <Text size={14} weight="medium">
        {guestsLabel(guests)}
      </Text>
      {step('More guests', '+', guests + 1)}
    </View>
  );
}

/**
 * While busy the text gives way to a spinner in the same ink. The props are spread after the
 * label, so a caller can replace it, but before the disabled flag, so busy holds whatever the
 * caller passed.
 */
function CornerButton({
  text,
  ink,
  busy,
  ...press
}: TouchableProps & { text: string; ink: string; busy: boolean }) {
  return (
    <Touchable aria-label={text} hitSlop={8} {...press} disabled={busy || press.disabled}>
      {busy ? (
        <TinySpinner size={18} color={ink} />
      ) : (
        <Text size={14} weight="medium" color={ink}>
          {text}
        </Text>
      )}
    </Touchable>
  );
}

/** Frames the floor while staff pick tables. Only its buttons take touches. */
export function TableSelectionOverlay(props: TableSelectionOverlayProps) {
  const styles = useStyles();
  const { colors } = useTheme();
  const { guests, onGuestsChange, onConfirm, confirmDisabled, onCancel } = props;
  // The colour serves the border, the tab and the confirm button, so one prop recolours all three.
  const { busy = false, title = DEFAULT_TITLE, color = colors.negativeColor, confirmLabel = 'Join' } = props;
  return (
    <View style={[StyleSheet.absoluteFill, styles.overlay]}>
      <View style={[layout.decoration, { borderWidth: 2, borderColor: color }]} />
      <TitleTab title={title} color={color} />
      {guests !== undefined && onGuestsChange && (
        <GuestStepper guests={guests} busy={busy} onChange={onGuestsChange} />
      )}
      {onConfirm && (
        <View style={[styles.leading, confirmDisabled && styles.dimmed]}>
          <CornerButton
            text={confirmLabel}
            ink="#FFFFFF"
            busy={busy}
            disabled={confirmDisabled}
            onPress={onConfirm}
            style={[styles.button, { backgroundColor: color }]}
          />
        </View>
      )}
      <CornerButton
        aria-label="Cancel table selection"
        text="Cancel"
        ink={colors.primaryText}
        busy={busy}
        onPress={onCancel}
        style={[styles.button, styles.cancel]}
      />
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  overlay: { alignItems: 'center', pointerEvents: 'box-none' },
  titleTab: { pointerEvents: 'none' },
  leading: { position: 'absolute', top: 7, left: 10 },
  stepper: { borderRadius: 12, backgroundColor: colors.background },
  step: { padding: 14 },
  button: { padding: 8, borderRadius: 8 },
  cancel: { position: 'absolute', top: 7, right: 10, backgroundColor: colors.background },
  dimmed: { opacity: 0.5 },
}));
