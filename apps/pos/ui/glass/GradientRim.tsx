/*
 * Draws a gradient-stroked rounded rectangle as SVG, in a fixed and a stretching form. Both take
 * their colours from `useRimPaint` and their geometry from `gradientLine` and `outline`. Those two
 * are worklets, so the same sums serve a plain render and the UI thread, and the two forms agree
 * at equal widths.
 */
import { useId } from 'react';
import { View } from 'react-native';
import Animated, { type SharedValue, useAnimatedProps } from 'react-native-reanimated';
import Svg, { Defs, LinearGradient, Rect, Stop } from 'react-native-svg';
import { layout } from '../layout';
import { pointsForAngle, splitColor } from './glassGeometry';

export interface RimShape {
  height: number;
  angle: number;
  borderWidth: number;
  borderRadius: number;
  fitGradientToEllipse: boolean;
}

/**
 * `Width` is a number or a shared value. The paint does not depend on it, which is why
 * `useRimPaint` accepts any.
 */
interface RimProps<Width> {
  width: Width;
  shape: RimShape;
  colors: readonly string[];
  locations?: readonly number[];
}

function gradientLine(width: number, { angle, height, fitGradientToEllipse }: RimShape) {
  'worklet';
  const { start, end } = pointsForAngle(angle, width, height, fitGradientToEllipse);
  return { x1: start.x, y1: start.y, x2: end.x, y2: end.y };
}

/** The stroke is centred on this rectangle, which so lies half a stroke inside the box. */
function outline(width: number, { height, borderWidth, borderRadius }: RimShape) {
  'worklet';
  // For a box of 100 by 40 with a border of 2 and a radius of 30, the inset is 1, the radius is
  // cut to half the height, 20, less 1, so 19, and the rectangle is 98 by 38 at (1, 1). The
  // stroke's outer edge then has a radius of 20 and touches the box without being clipped.
  const inset = borderWidth / 2;
  // The outer bound of 0 covers a width still at 0 and a border thicker than the corner, which
  // would otherwise give a negative radius.
  const radius = Math.max(Math.min(borderRadius, width / 2, height / 2) - inset, 0);
  return {
    x: inset,
    y: inset,
    width: Math.max(width - borderWidth, 0),
    height: Math.max(height - borderWidth, 0),
    rx: radius,
    ry: radius,
  };
}

function useRimPaint({ colors, locations, shape }: RimProps<unknown>) {
  // Each rim needs an id of its own, or one would be painted with another's gradient. React's ids
  // can hold punctuation that does not belong in a `url(#…)` reference, so it is stripped.
  const id = `gradient-border-${useId().replace(/\W/g, '')}`;
  const stops = colors.map((stop, index) => {
    // Three colours without locations land at 0, 0.5 and 1. The lower bound of 1 keeps a single
    // colour at 0 instead of dividing by zero.
    const offset = locations?.[index] ?? index / Math.max(colors.length - 1, 1);
    const { color, opacity } = splitColor(stop);
    return <Stop key={`${offset} ${stop}`} offset={offset} stopColor={color} stopOpacity={opacity} />;
  });
  return { id, stops, stroke: { fill: 'none', stroke: `url(#${id})`, strokeWidth: shape.borderWidth } };
}

export function GradientRim(props: RimProps<number>) {
  const { width, shape } = props;
  const { id, stops, stroke } = useRimPaint(props);
  return (
    <View aria-hidden style={layout.decoration}>
      <Svg width={width} height={shape.height}>
        <Defs>
          <LinearGradient id={id} {...gradientLine(width, shape)}>
            {stops}
          </LinearGradient>
        </Defs>
        <Rect {...outline(width, shape)} {...stroke} />
      </Svg>
    </View>
  );
}

/**
 * Made once for the module: a component created during render would be a new type each time, and
 * React would remount it.
 */
const AnimatedGradient = Animated.createAnimatedComponent(LinearGradient);
const AnimatedRect = Animated.createAnimatedComponent(Rect);

/** The same rim, following a width that changes on the UI thread. */
export function StretchingGradientRim(props: RimProps<SharedValue<number>>) {
  const { width, shape } = props;
  const { id, stops, stroke } = useRimPaint(props);
  // Reading `width.value` inside the worklets makes them run again as it changes, without a React
  // render. The line is worked out afresh along with the rectangle, since its ends depend on the
  // box's proportions as well as on the angle.
  const line = useAnimatedProps(() => gradientLine(width.value, shape));
  const rectangle = useAnimatedProps(() => outline(width.value, shape));
  return (
    <View aria-hidden style={layout.decoration}>
      <Svg width="100%" height={shape.height}>
        <Defs>
          <AnimatedGradient id={id} animatedProps={line}>
            {stops}
          </AnimatedGradient>
        </Defs>
        <AnimatedRect animatedProps={rectangle} {...stroke} />
      </Svg>
    </View>
  );
}
