import { LinearGradient } from 'expo-linear-gradient';
import type { StyleProp, ViewStyle } from 'react-native';
import { layout } from '@/ui/layout';
import { useTheme } from '@/ui/theme/useTheme';

export const LIST_INSET = 7;
const BOTTOM_CORNERS = { borderBottomLeftRadius: 12, borderBottomRightRadius: 12 };

const LEFT_TO_RIGHT = { start: { x: 0, y: 0.5 }, end: { x: 1, y: 0.5 }, locations: [0, 0.75] } as const;

/** A background that runs from one colour into another over the first three quarters of its width. */
export function Fade({ from, to, style }: { from: string; to: string; style?: StyleProp<ViewStyle> }) {
  return <LinearGradient {...LEFT_TO_RIGHT} colors={[from, to]} style={[layout.decoration, style]} />;
}

/** The background of what an open slot shows. */
export function SlotShine({ last }: { last: boolean }) {
  const opacity = useTheme().mode === 'light' ? 0.3 : 0.05;
  return (
    <Fade from={`rgba(255,255,255,${opacity})`} to="rgba(255,255,255,0)" style={last && BOTTOM_CORNERS} />
  );
}
