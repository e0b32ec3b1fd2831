import { memo, useId } from 'react';
import { View } from 'react-native';
import Svg, { Defs, RadialGradient, Rect, Stop } from 'react-native-svg';
import { layout } from '../layout';
import { useTheme } from '../theme/useTheme';

/** Pools of light, in fractions of the screen. They lie over text too, so they stay faint. */
const GLOWS = [
  { name: 'key', cx: 0.12, cy: -0.12, r: 0.85, color: '#6E93FF', opacity: 0.15 },
  { name: 'fill', cx: 1, cy: 1.12, r: 0.75, color: '#3D6BFF', opacity: 0.1 },
];
/** Offset and share of the glow's opacity: a bell, since a straight fade shows its edge on black. */
const FALLOFF = [
  [0, 1],
  [0.3, 0.68],
  [0.55, 0.32],
  [0.8, 0.08],
  [1, 0],
] as const;

const ABOVE_CONTENT = { zIndex: 2000, elevation: 2000 };

/** The light that falls across the dark theme. */
export const PosLightningOverlay = memo(function PosLightningOverlay() {
  const id = useId();
  if (useTheme().mode === 'light') return null;
  return (
    <View collapsable={false} aria-hidden style={[layout.decoration, ABOVE_CONTENT]}>
      <Svg width="100%" height="100%">
        <Defs>
          {GLOWS.map(({ name, color, opacity, ...circle }) => (
            <RadialGradient key={name} id={`${name}${id}`} {...circle}>
              {FALLOFF.map(([offset, share]) => (
                <Stop key={offset} offset={offset} stopColor={color} stopOpacity={opacity * share} />
              ))}
            </RadialGradient>
          ))}
        </Defs>
        {GLOWS.map(({ name }) => (
          <Rect key={name} width="100%" height="100%" fill={`url(#${name}${id})`} />
        ))}
      </Svg>
    </View>
  );
});
