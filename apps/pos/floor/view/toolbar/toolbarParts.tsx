import type { Icon } from 'phosphor-react-native';
import { useWindowDimensions, View } from 'react-native';
import { Pressable } from '@/ui/buttons/Pressable';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';

export const TOOLBAR_GLASS = {
  angle: -45,
  glassEffect: 0.4,
  backgroundGlassEffect: 0.01,
  blurIntensity: 15,
  height: 35,
};

const ROOMY_TOOLBAR_WIDTH = 1100;
const WORDED_TOOLBAR_WIDTH = 960;

/** The space between the toolbar's controls, which close up on a narrow screen so that the table's wheels still fit. */
export function useToolbarGap(): number {
  return useWindowDimensions().width < ROOMY_TOOLBAR_WIDTH ? 6 : 14;
}

/** Narrower still, as on a tablet held upright, it leaves out the words that a glyph or a wheel can do without. */
export function useToolbarWords(): boolean {
  return useWindowDimensions().width >= WORDED_TOOLBAR_WIDTH;
}

interface ToolProps {
  icon: Icon;
  label: string;
  enabled: boolean;
  onPress(): void;
}

export function Divider() {
  return <View style={useStyles().divider} />;
}

/** A glyph with its words beside it. */
export function ShapeAction({
  icon: Glyph,
  label,
  text = label,
  enabled,
  onPress,
}: ToolProps & { text?: string }) {
  const styles = useStyles();
  const { colors } = useTheme();
  return (
    <Touchable aria-label={label} disabled={!enabled} onPress={onPress}>
      <View style={[layout.row, styles.action, !enabled && styles.disabled]}>
        <Glyph size={22} color={colors.primaryText} />
        <Text weight="medium">{text}</Text>
      </View>
    </Touchable>
  );
}

export function IconTool({ icon: Glyph, label, enabled, onPress }: ToolProps) {
  const styles = useStyles();
  const { colors } = useTheme();
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={!enabled}
      onPress={() => onPress()}
      style={({ pressed }) => [
        layout.centered,
        styles.tool,
        pressed && styles.pressed,
        !enabled && styles.disabled,
      ]}
    >
      <Glyph size={22} color={colors.primaryText} />
    </Pressable>
  );
}

const useStyles = themedStyles(({ colors, dark }) => ({
  divider: { width: 1, height: 30, backgroundColor: colors.tabHeaderBorder },
  action: { height: 44, gap: 9 },
  tool: { width: 40, height: 40, borderRadius: 9 },
  pressed: { backgroundColor: dark ? 'rgba(255,255,255,0.10)' : 'rgba(0,0,0,0.08)' },
  disabled: { opacity: 0.3 },
}));
