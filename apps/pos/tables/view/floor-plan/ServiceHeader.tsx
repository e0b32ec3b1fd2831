import { PencilSimpleIcon } from 'phosphor-react-native/src/icons/PencilSimple';
import { StyleSheet, View } from 'react-native';
import type { FloorPlan } from '@/floor/data/plan/floorPlan';
import { useStore } from '@/lib/useStore';
import { DragScrollView } from '@/platform/scrolling';
import { GlassButton } from '@/ui/buttons/GlassButton';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { HeaderPill } from '@/ui/tabs/HeaderPill';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';

/** The floor's header outside the editor: a pill for each room, and the way into the editor. */
export function ServiceHeader({ plan }: { plan: FloorPlan }) {
  const styles = useStyles();
  const { colors } = useTheme();
  const { rooms, roomId, busy, document } = useStore(plan.store);
  return (
    <View style={[layout.row, styles.header]}>
      <DragScrollView
        horizontal
        aria-label="Restaurant rooms"
        showsHorizontalScrollIndicator={false}
        style={layout.fill}
        contentContainerStyle={styles.rooms}
      >
        {rooms.map(({ id, name }) => (
          <HeaderPill
            key={id}
            label={name}
            selected={id === roomId}
            disabled={busy}
            onPress={() => plan.selectRoom(id)}
          />
        ))}
      </DragScrollView>
      <GlassButton
        aria-label="Edit layout"
        height={35}
        backgroundColor={colors.primaryUI}
        disabled={busy || !document}
        onPress={plan.editor.open}
      >
        <View style={[layout.row, styles.buttonFace]}>
          <PencilSimpleIcon size={18} color="#FFFFFF" />
          <Text weight="medium" color="#FFFFFF">
            Edit layout
          </Text>
        </View>
      </GlassButton>
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  header: {
    height: 65,
    gap: 12,
    paddingLeft: 16,
    paddingRight: 20,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: colors.tabHeaderBorder,
  },
  rooms: { alignItems: 'center', gap: 4, padding: 4 },
  buttonFace: { gap: 8, paddingHorizontal: 14 },
}));
