/*
 * Shows what the PIN pad is asking for and how far the entry has come. `pinPadHeading` turns the
 * situation into a title and a line, and `effectiveAction` decides the title's colour. Only the
 * number of digits is passed in, so the PIN itself never reaches this component.
 */
import { View } from 'react-native';
import { PIN_LENGTH } from '@/session/model/register';
import { TinySpinner } from '@/ui/buttons/TinySpinner';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { useShortWindow } from '@/ui/useShortWindow';
import { effectiveAction, type PinPadSituation, pinPadHeading } from './model/pinPad';
import { KEYPAD_HEIGHT } from './PinKeypad';

/**
 * Positions counted from zero, so a length of 4 gives 0, 1, 2 and 3.
 */
const DOTS = Array.from({ length: PIN_LENGTH }, (_, index) => index);

interface PinHeadingProps {
  situation: PinPadSituation;
  /** Null when no PIN is being asked for. */
  digitCount: number | null;
  busy: boolean;
}

export function PinHeading({ situation, digitCount, busy }: PinHeadingProps) {
  const styles = useStyles();
  const { colors } = useTheme();
  const { title, line } = pinPadHeading(situation);
  // In a short window the line may grow from 240 to 90% of the width, so it wraps less and takes
  // up less height.
  const isShort = useShortWindow();
  const isLocked = effectiveAction(situation) === 'unlock';
  // A dot is filled while its position is below the count: a count of 2 fills 0 and 1. Zero keeps
  // the row with empty dots, while null removes it. The spinner takes the dots' place in a row of
  // fixed height, so the text above doesn't jump.
  return (
    <View style={styles.heading}>
      <View style={styles.headroom} />
      <Text role="heading" size={20} weight="medium" color={isLocked ? 'negativeColor' : 'primaryText'}>
        {title}
      </Text>
      <Text
        color="secondaryText"
        lineHeight={21}
        align="center"
        style={[styles.line, isShort && styles.wide]}
      >
        {line}
      </Text>
      {digitCount !== null && (
        <View role="img" aria-label={`${digitCount} of ${PIN_LENGTH} digits entered`} style={styles.dots}>
          {busy ? (
            <TinySpinner color={colors.secondaryText} />
          ) : (
            DOTS.map((dot) => <View key={dot} style={[styles.dot, dot < digitCount && styles.entered]} />)
          )}
        </View>
      )}
    </View>
  );
}

/**
 * Half the parent's height ends at its middle, and the padding of 352 / 2 = 176 then clears the
 * upper half of a keypad centred there. As the box overlaps those keys, it must let touches
 * through.
 */
const useStyles = themedStyles(({ colors }) => ({
  // It has the room above the keypad. In a low window, or with a long name, the headroom gives way.
  heading: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    height: '50%',
    paddingBottom: KEYPAD_HEIGHT / 2,
    alignItems: 'center',
    pointerEvents: 'none',
  },
  headroom: { height: 78, flexShrink: 1 },
  line: { marginTop: 8, maxWidth: 240 },
  wide: { maxWidth: '90%' },
  dots: { marginTop: 12, height: 20, flexDirection: 'row', alignItems: 'center', gap: 8 },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: colors.mutedIndicator },
  entered: { backgroundColor: colors.primaryText },
}));
