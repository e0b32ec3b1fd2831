import { ClockIcon } from 'phosphor-react-native/src/icons/Clock';
import { useEffect } from 'react';
import { View } from 'react-native';
import Animated, {
  Easing,
  interpolateColor,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withTiming,
} from 'react-native-reanimated';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { useMeasuredSize } from '@/ui/useMeasuredSize';
import { WheelPicker } from '@/ui/wheels/WheelPicker';
import { SwitchRow } from './SwitchRow';

const MINUTES = Array.from({ length: 18 }, (_, index) => (index + 1) * 10);
const WHEEL = { height: 110, rowHeight: 24, fontSize: 17 };
const PADDING = 14;
const UNMEASURED = { width: 300 + 2 * PADDING, height: 178 };
const UNFOLDING = { duration: 300, easing: Easing.bezier(0.32, 0.72, 0, 1) };

interface ScheduleBlockProps {
  isOn: boolean;
  onToggle(isOn: boolean): void;
  minutes: number;
  onMinutesChange(minutes: number): void;
  disabled: boolean;
}

/** The block grows first and its content fades in after; closing, they go in the opposite order. */
function useUnfolding(isOn: boolean, contentHeight: number) {
  const { colors, mode } = useTheme();
  const progress = useSharedValue(0);
  const opacity = useSharedValue(0);
  useEffect(() => {
    progress.set(isOn ? withTiming(1, UNFOLDING) : withDelay(100, withTiming(0, UNFOLDING)));
    opacity.set(isOn ? withDelay(100, withTiming(1, { duration: 200 })) : withTiming(0, { duration: 150 }));
  }, [isOn, progress, opacity]);

  const border = [
    colors.tabHeaderBorder,
    mode === 'dark' ? 'rgba(255,255,255,0.05)' : 'rgba(255,255,255,0.80)',
  ];
  const fill = ['rgba(255,255,255,0)', mode === 'dark' ? 'rgba(255,255,255,0.05)' : 'rgba(255,255,255,0.50)'];
  return {
    block: useAnimatedStyle(() => {
      const open = progress.get();
      return {
        marginTop: 15 * open,
        borderRadius: 12 * open,
        borderTopWidth: open,
        borderLeftWidth: open,
        borderRightWidth: open,
        borderColor: interpolateColor(open, [0, 1], border),
        backgroundColor: interpolateColor(open, [0, 1], fill),
      };
    }),
    row: useAnimatedStyle(() => ({ paddingHorizontal: 9 - progress.get() })),
    clip: useAnimatedStyle(() => ({ height: contentHeight * progress.get(), opacity: opacity.get() })),
  };
}

export function ScheduleBlock({ isOn, onToggle, minutes, onMinutesChange, disabled }: ScheduleBlockProps) {
  const styles = useStyles();
  const [content, onContentLayout] = useMeasuredSize(UNMEASURED);
  const unfolding = useUnfolding(isOn, content.height);

  return (
    <Animated.View style={[styles.block, unfolding.block]}>
      <Animated.View style={unfolding.row}>
        <SwitchRow
          icon={ClockIcon}
          label="Schedule order"
          value={isOn}
          onValueChange={onToggle}
          disabled={disabled}
        />
      </Animated.View>
      <Animated.View aria-hidden={!isOn} style={[styles.clip, unfolding.clip]}>
        <View onLayout={onContentLayout} style={[styles.content, !isOn && styles.untouchable]}>
          <Text color="secondaryText" lineHeight={21}>
            Set a timer for when the order will be automatically fired.
          </Text>
          <View>
            <View style={styles.band} />
            <WheelPicker
              {...WHEEL}
              accessibilityLabel="Minutes until order fires"
              values={MINUTES}
              initialValue={minutes}
              formatValue={(value) => `${value} min`}
              onValueChange={onMinutesChange}
              loop={false}
              width={Math.max(0, content.width - 2 * PADDING)}
              disabled={disabled}
            />
          </View>
        </View>
      </Animated.View>
    </Animated.View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  block: { borderBottomWidth: 1 },
  clip: { overflow: 'hidden' },
  content: {
    position: 'absolute',
    left: 0,
    right: 0,
    gap: 12,
    paddingHorizontal: PADDING,
    paddingBottom: PADDING,
  },
  untouchable: { pointerEvents: 'none' },
  band: {
    position: 'absolute',
    left: 0,
    right: 0,
    top: WHEEL.height / 2 - 15,
    height: 30,
    borderRadius: 8,
    backgroundColor: colors.subtleSurface,
  },
}));
