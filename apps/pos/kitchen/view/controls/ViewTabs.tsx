import { View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { GlassSurface } from '@/ui/glass/GlassSurface';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';

const RADIUS = 10;

function ViewTab({ label, selected, onPress }: { label: string; selected: boolean; onPress(): void }) {
  const { colors } = useTheme();
  return (
    <Touchable role="tab" aria-selected={selected} onPress={onPress} style={[layout.fill, layout.centered]}>
      {selected && (
        <GlassSurface
          borderRadius={RADIUS}
          angle={-45}
          glassEffect={0.4}
          backgroundColor={colors.glassBackgroundSelected}
          style={layout.decoration}
        />
      )}
      <Text weight="medium" color={selected ? 'primaryText' : 'secondaryText'}>
        {label}
      </Text>
    </Touchable>
  );
}

interface ViewTabsProps {
  openCount: number;
  /** Null while neither view is shown. */
  completed: boolean | null;
  onSelect(completed: boolean): void;
}

export function ViewTabs({ openCount, completed, onSelect }: ViewTabsProps) {
  return (
    <View role="tablist" style={useStyles().track}>
      <ViewTab label={`${openCount} open`} selected={completed === false} onPress={() => onSelect(false)} />
      <ViewTab label="Completed" selected={completed === true} onPress={() => onSelect(true)} />
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  track: {
    flexDirection: 'row',
    height: 46,
    padding: 3,
    borderRadius: RADIUS + 3,
    backgroundColor: colors.subtleSurface,
  },
}));
