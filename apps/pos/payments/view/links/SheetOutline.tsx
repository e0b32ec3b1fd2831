/*
 * Draws the sheet's background as a single SVG path, a rounded rectangle with a pull tab on its
 * lower edge, and lays a touchable caret over the tab. The path is worked out anew from the width
 * and height at each render. The radius and the tab's depth are exported so that the panel's
 * height and its growth fit the same shape.
 */
import { CaretUpIcon } from 'phosphor-react-native/src/icons/CaretUp';
import { StyleSheet, View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { usePosModalAppearance } from '@/ui/modals/posModalAppearance';
import { useTheme } from '@/ui/theme/useTheme';

export const SHEET_RADIUS = 25;
export const PULL_TAB_DEPTH = 25;

const PULL_TAB_WIDTH = 200;
const ARC_RADIUS = 45;
const ARC_DROP = PULL_TAB_DEPTH / 2;
/**
 * How far sideways an arc of radius 45 runs while it drops 12.5: √(45² − 32.5²) ≈ 31.1.
 */
const ARC_RUN = Math.sqrt(ARC_RADIUS ** 2 - (ARC_RADIUS - ARC_DROP) ** 2);

/** Clockwise from the top left. Each side of the pull tab is an S of two arcs. */
function outline(width: number, height: number): string {
  const r = SHEET_RADIUS;
  const corner = (dx: number, dy: number) => `a${r} ${r} 0 0 1 ${dx} ${dy}`;
  // Runs leftwards, as the lower edge is drawn from right to left. The sweep picks the side to
  // which it curves.
  const bend = (sweep: 0 | 1, dy: number) => `a${ARC_RADIUS} ${ARC_RADIUS} 0 0 ${sweep} ${-ARC_RUN} ${dy}`;
  // At a width of 1000 the tab starts at x = 600 and ends at 400. Its four arcs take up 4 × 31.1 ≈
  // 124.5 of those 200, so the flat piece between them is about 75.5 long, drawn with a negative
  // h.
  return [
    `M0 ${r} ${corner(r, -r)} H${width - r} ${corner(r, r)} V${height - r} ${corner(-r, r)}`,
    `H${(width + PULL_TAB_WIDTH) / 2} ${bend(0, ARC_DROP)} ${bend(1, ARC_DROP)}`,
    `h${4 * ARC_RUN - PULL_TAB_WIDTH} ${bend(1, -ARC_DROP)} ${bend(0, -ARC_DROP)}`,
    `H${r} ${corner(-r, -r)} Z`,
  ].join(' ');
}

/** The surface of a sheet that hangs from the top of the screen, in one piece with its pull tab. */
export function SheetOutline({ width, height, onPull }: { width: number; height: number; onPull(): void }) {
  const { colors } = useTheme();
  const { backgroundColor, borderColor } = usePosModalAppearance({ opaque: true });
  return (
    <>
      <View style={layout.decoration}>
        <Svg width={width} height={height + PULL_TAB_DEPTH + 1}>
          <Path d={outline(width, height)} fill={backgroundColor} stroke={borderColor} />
        </Svg>
      </View>
      <Touchable
        aria-label="Minimize"
        hitSlop={{ top: 10, bottom: 10 }}
        onPress={onPull}
        style={[layout.centered, styles.pull, { top: height }]}
      >
        <CaretUpIcon size={18} color={colors.iconColor} />
      </Touchable>
    </>
  );
}

const styles = StyleSheet.create({
  pull: { position: 'absolute', alignSelf: 'center', width: 140, height: PULL_TAB_DEPTH },
});
