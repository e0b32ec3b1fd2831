import { XCircleIcon } from 'phosphor-react-native/src/icons/XCircle';
import { View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { lightWhiteControlStyle } from '@/ui/buttons/whiteControl';
import { GlassSurface } from '@/ui/glass/GlassSurface';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import type { IconComponent } from './IconButton';
import { CONTROL_HEIGHT, CONTROL_RADIUS, TableButton, useControlFill } from './TableButton';

interface FilterButtonProps {
  title: string;
  /** Empty while the filter is not set. */
  value: string;
  Icon: IconComponent;
  onPress(): void;
  onClear(): void;
}

export function FilterButton({ title, value, Icon, onPress, onClear }: FilterButtonProps) {
  const { colors, mode } = useTheme();
  const styles = useStyles();
  const fill = useControlFill();
  if (!value) return <TableButton title={title} Icon={Icon} onPress={onPress} />;
  return (
    <GlassSurface
      fitContent
      backgroundColor={fill}
      borderRadius={CONTROL_RADIUS}
      borderWidth={mode === 'dark' ? 1 : 0}
      glassEffect={0.2}
      blurIntensity={mode === 'dark' ? 35 : 0}
      blurTint="dark"
      style={lightWhiteControlStyle(mode, fill)}
    >
      <View style={[layout.row, styles.chip]}>
        <Touchable
          aria-label={`${title}: ${value}`}
          activeOpacity={0.65}
          onPress={onPress}
          style={[layout.row, styles.content]}
        >
          <Text size={14} weight="medium">
            {title}
          </Text>
          <View style={styles.divider} />
          <Text size={14} weight="medium" color="iconColor" numberOfLines={1} style={styles.value}>
            {value}
          </Text>
        </Touchable>
        <Touchable
          aria-label={`Clear ${title.toLowerCase()} filter`}
          activeOpacity={0.65}
          onPress={onClear}
          style={[layout.centered, styles.clear]}
        >
          <XCircleIcon size={16} color={colors.iconColor} />
        </Touchable>
      </View>
    </GlassSurface>
  );
}

const useStyles = themedStyles(({ colors, dark }) => ({
  chip: { height: CONTROL_HEIGHT - (dark ? 2 : 0), transform: [{ translateY: dark ? 0 : -1 }] },
  content: { alignSelf: 'stretch', gap: 10, paddingLeft: 12 },
  divider: { width: 1, height: 26, backgroundColor: colors.subtleBorder },
  value: { maxWidth: 260 },
  clear: { alignSelf: 'stretch', width: 36 },
}));
