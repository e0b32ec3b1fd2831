import { useId } from 'react';
import Svg, { Defs, LinearGradient, Rect, Stop } from 'react-native-svg';
import { useTheme } from '@/ui/theme/useTheme';
import { paymentBadge } from '../../model/paymentBadge';
import { BADGE_MARKS } from './badgeMarks';

const CARD = { width: 23, height: 17, rx: 4 };
const RIM_WIDTH = 0.583203;
const RIM_STOPS = [
  [0, 0.5],
  [0.515383, 0.2],
  [0.82107, 0.23],
  [1, 1],
];

const INNER_RIM = { width: 23, height: 17, margin: 0, inset: RIM_WIDTH / 2, opacity: 0.58 };
const OUTER_RIM = { width: 25, height: 19, margin: 0.584, inset: -RIM_WIDTH / 2, opacity: 0.24 };

const UNSHRINKING = { flexShrink: 0 };

const TRANSLUCENT = {
  light: { card: 'rgba(0, 0, 0, 0.05)', ink: 'rgba(0, 0, 0, 0.5)' },
  dark: { card: 'rgba(255, 255, 255, 0.1)', ink: '#FFFFFF' },
};

interface PaymentMethodIconProps {
  method?: string | null;
  brand?: string | null;
  width?: number;
}

/** Decoration: the caller writes the method's name beside it. */
export function PaymentMethodIcon({ method, brand, width }: PaymentMethodIconProps) {
  const { card, ink } = TRANSLUCENT[useTheme().mode];
  const gradientId = `rim${useId().replace(/\W/g, '')}`;
  const badge = paymentBadge(method, brand);
  const { fill = card, mark } = BADGE_MARKS[badge];
  const box = badge === 'mastercard' ? OUTER_RIM : INNER_RIM;
  const scale = (width ?? box.width) / box.width;
  return (
    <Svg
      aria-hidden
      style={UNSHRINKING}
      width={box.width * scale}
      height={box.height * scale}
      viewBox={`${-box.margin} ${-box.margin} ${box.width} ${box.height}`}
      color={ink}
    >
      <Defs>
        <LinearGradient id={gradientId} x1={0} y1={0} x2={1} y2={1}>
          {RIM_STOPS.map(([offset, opacity]) => (
            <Stop key={offset} offset={offset} stopColor="#FFFFFF" stopOpacity={opacity} />
          ))}
        </LinearGradient>
      </Defs>
      <Rect {...CARD} fill={fill} />
      <Rect
        x={box.inset}
        y={box.inset}
        width={CARD.width - 2 * box.inset}
        height={CARD.height - 2 * box.inset}
        rx={CARD.rx - box.inset}
        fill="none"
        stroke={`url(#${gradientId})`}
        strokeWidth={RIM_WIDTH}
        opacity={box.opacity}
      />
      {mark}
    </Svg>
  );
}
