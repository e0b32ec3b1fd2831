/*
 * A glass button with a plus sign and a fixed caption, filled with the theme's primary colour.
 * Props are spread after the defaults, so a caller can change the width or fill, but the face
 * stays, since children written between the tags win over any in the props.
 */
import { PlusIcon } from 'phosphor-react-native/src/icons/Plus';
import { StyleSheet, View } from 'react-native';
import { GlassButton, type GlassButtonProps } from '@/ui/buttons/GlassButton';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';

export function NewButton(props: GlassButtonProps) {
  const { colors, mode } = useTheme();
  return (
    <GlassButton
      width={72}
      backgroundColor={colors.primaryUI}
      glassEffect={mode === 'dark' ? 0.4 : 0}
      angle={-75}
      blurIntensity={0}
      {...props}
    >
      <View style={[layout.row, styles.face]}>
        <PlusIcon size={16} color="#FFFFFF" />
        <Text weight="medium" color="#FFFFFF" selectable={false}>
          New
        </Text>
      </View>
    </GlassButton>
  );
}

const styles = StyleSheet.create({ face: { gap: 5 } });
