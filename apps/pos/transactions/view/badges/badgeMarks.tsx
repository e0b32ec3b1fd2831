import type { ReactNode } from 'react';
import { Circle, Path, Rect, Text } from 'react-native-svg';
import { fonts } from '@/ui/theme/fonts';
import type { PaymentBadge } from '../../model/paymentBadge';

const WHITE = '#FFFFFF';

const lettering = (letters: string, size: number, x = 11.5) => (
  <Text
    x={x}
    y={8.5 + size * 0.36}
    fill={WHITE}
    fontSize={size}
    fontFamily={fonts.semibold}
    textAnchor="middle"
  >
    {letters}
  </Text>
);

/** Drawn on a card of 23 by 17. A card without a fill is translucent; "currentColor" follows the theme. */
export const BADGE_MARKS: Record<PaymentBadge, { fill?: string; mark: ReactNode }> = {
  cash: { fill: '#2EC858', mark: <Circle cx={11.5} cy={8.5} r={4.5} fill={WHITE} /> },
  link: {
    fill: '#00D66F',
    mark: <Path d="M9.5 4.5q1.2 2.8 4.5 4q-3.3 1.2-4.5 4" fill="none" stroke="#011E0F" strokeWidth={2} />,
  },
  visa: { fill: '#0040A1', mark: lettering('VISA', 7.2) },
  mastercard: {
    mark: (
      <>
        <Circle cx={8.7} cy={8.5} r={4.5} fill="#EB001B" />
        <Circle cx={14.3} cy={8.5} r={4.5} fill="#F79E1B" />
        <Path d="M11.5 4.98a4.5 4.5 0 0 1 0 7.04a4.5 4.5 0 0 1 0-7.04z" fill="#FF5F00" />
      </>
    ),
  },
  amex: { fill: '#51A5CD', mark: lettering('AMEX', 6.4) },
  discover: {
    fill: '#FFA201',
    mark: (
      <>
        {lettering('DISC', 5, 8.4)}
        <Circle cx={17.8} cy={8.5} r={2.8} fill={WHITE} opacity={0.8} />
      </>
    ),
  },
  diners: {
    fill: '#2283CB',
    mark: (
      <>
        <Circle cx={11.5} cy={8.5} r={5} fill="none" stroke={WHITE} />
        <Path d="M10.7 5.3a3.3 3.3 0 0 0 0 6.4zM12.3 5.3a3.3 3.3 0 0 1 0 6.4z" fill={WHITE} />
      </>
    ),
  },
  unknown: {
    mark: (
      <>
        <Rect x={6} y={4.5} width={11} height={8} rx={1.5} fill="none" stroke="currentColor" />
        <Path d="M6 7.3h11" stroke="currentColor" />
      </>
    ),
  },
};
