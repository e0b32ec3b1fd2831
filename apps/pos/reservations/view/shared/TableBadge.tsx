/*
 * Draws a booking's table as a small glass tile whose colour tells its state. The badge picks the
 * fill and text colour from the booking and the theme, and leaves the tile itself to a plain
 * component that takes any colour and content.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { GlassSurface } from '@/ui/glass/GlassSurface';
import { RestaurantIcon } from '@/ui/icons/RestaurantIcon';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import type { Booking } from '../../model/booking';
import { spacedTableName } from '../../model/bookingLabels';
import { SEATED_TABLE_COLOR } from '../../model/statusLabels';
import { NEUTRAL_TILE } from './bookingLook';

export function GlassTile({ color, children }: { color: string; children: ReactNode }) {
  return (
    <GlassSurface
      width={40}
      height={40}
      angle={-45}
      glassEffect={0.4}
      backgroundGlassEffect={0.08}
      backgroundColor={color}
    >
      <View style={[layout.fill, layout.centered]}>{children}</View>
    </GlassSurface>
  );
}

/** A booking's table: blue once the guests sit there, red while the booking needs attention. */
export function TableBadge({ row: { table_id, table_name, status, sync_state } }: { row: Booking }) {
  const { colors, mode } = useTheme();
  // Checked before the settled fill, so a seated booking without a table, or with a blocked sync,
  // is red and not blue.
  const needsAttention =
    !table_id || status === 'pending' || status === 'no-show' || sync_state === 'blocked';
  const settledFill = status === 'seated' ? SEATED_TABLE_COLOR : NEUTRAL_TILE[mode];
  // A confirmed booking in light mode sits on the pale neutral tile, where white text would hardly
  // show. Once it needs attention the fill is red, and the text goes back to white.
  const isOnLightFill = mode === 'light' && status === 'confirmed' && !needsAttention;
  return (
    <GlassTile color={needsAttention ? colors.negativeColor : settledFill}>
      {table_name ? (
        <Text
          size={14}
          weight="semibold"
          lineHeight={20}
          numberOfLines={1}
          color={isOnLightFill ? 'primaryText' : '#FFFFFF'}
        >
          {spacedTableName(table_name)}
        </Text>
      ) : (
        <RestaurantIcon size={20} color="#FFFFFF" />
      )}
    </GlassTile>
  );
}
