import { useWindowDimensions, View } from 'react-native';
import { PIN_LENGTH } from '@/app/session/model/register';
import { TinySpinner } from '@/ui/buttons/TinySpinner';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { effectiveAction, type PinPadSituation, pinPadHeading } from './model/pinPad';

const DOTS = Array.from({ length: PIN_LENGTH }, (_, index) => index);
/** From the heading's top to the window's middle, at the least: its own height and half the keypad's. */
const ROOM_ABOVE_MIDDLE = 108 + 176;

/** In a low window the heading moves up, rather than under the keys. */
const headingTop = (windowHeight: number) => Math.max(8, Math.min(78, windowHeight / 2 - ROOM_ABOVE_MIDDLE));

interface PinHeadingProps {
  situation: PinPadSituation;
  /** Null when no PIN is being asked for. */
  digitCount: number | null;
  busy: boolean;
}

export function PinHeading({ situation, digitCount, busy }: PinHeadingProps) {
  const styles = useStyles();
  const { colors } = useTheme();
  const top = headingTop(useWindowDimensions().height);
  const { title, line } = pinPadHeading(situation);
  const isLocked = effectiveAction(situation) === 'unlock';
  return (
    <View style={[styles.heading, { top }]}>
      <Text role="heading" size={20} weight="medium" color={isLocked ? 'negativeColor' : 'primaryText'}>
        {title}
      </Text>
      <Text color="secondaryText" lineHeight={21} align="center" style={styles.line}>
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

const useStyles = themedStyles(({ colors }) => ({
  heading: { position: 'absolute', left: 0, right: 0, alignItems: 'center' },
  line: { marginTop: 8, maxWidth: 240 },
  dots: { marginTop: 12, height: 20, flexDirection: 'row', alignItems: 'center', gap: 8 },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: colors.mutedIndicator },
  entered: { backgroundColor: colors.primaryText },
}));
