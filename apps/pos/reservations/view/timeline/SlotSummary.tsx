/*
 * Shows a slot's figures as a row of small pills: bookings and covers, with VIP and occasion pills
 * when they apply. To a screen reader the row is one element with one label, so whatever a colour
 * or icon tells has to be in that label too.
 */
import { CakeIcon } from 'phosphor-react-native/src/icons/Cake';
import { UsersIcon } from 'phosphor-react-native/src/icons/Users';
import { memo } from 'react';
import { View } from 'react-native';
import { RestaurantIcon } from '@/ui/icons/RestaurantIcon';
import { Label } from '@/ui/inputs/FormControls';
import { layout } from '@/ui/layout';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import type { slotFigures } from '../../model/timeline/slotFigures';
import { VIP_COLOR } from '../shared/bookingLook';

/**
 * The slot spreads its figures into separate props, so memo compares them one by one and not the
 * object that held them.
 */
export const SlotSummary = memo(function SlotSummary(figures: ReturnType<typeof slotFigures>) {
  const { count, covers, unassigned, vip, occasion } = figures;
  const { colors, mode } = useTheme();
  const styles = useStyles();
  // An empty slot shows no pills, yet an occasion brings them out even at a count of 0.
  if (count === 0 && !occasion) return null;

  const pill = [layout.row, styles.pill];
  const icon = { size: 16, color: unassigned ? colors.negativeColor : colors.secondaryText };
  const figure = { size: 14, color: unassigned ? colors.negativeColor : colors.primaryText };
  // Flags that do not apply leave a falsy entry, which is filtered out before joining: 2 bookings
  // for 6 with a VIP give "2 reservations, 6 covers, VIP".
  const label = [
    `${count} reservations, ${covers} covers`,
    unassigned && 'unassigned reservations',
    vip && 'VIP',
    occasion && 'special occasion',
  ];
  return (
    <View accessible aria-label={label.filter(Boolean).join(', ')} style={[layout.row, styles.pills]}>
      {vip && (
        <View style={pill}>
          <Label size={14} color={VIP_COLOR[mode]}>
            VIP
          </Label>
        </View>
      )}
      <View style={pill}>
        <RestaurantIcon {...icon} />
        <Label {...figure}>{count}</Label>
      </View>
      <View style={pill}>
        <UsersIcon {...icon} />
        <Label {...figure}>{covers}</Label>
      </View>
      {occasion && (
        <View style={pill}>
          <CakeIcon size={18} color={colors.positiveColor} />
        </View>
      )}
    </View>
  );
});

const useStyles = themedStyles(({ colors, dark }) => ({
  pills: { gap: 4 },
  pill: {
    height: 26,
    gap: 4,
    paddingHorizontal: 6,
    borderRadius: 8,
    borderWidth: dark ? 0 : 1,
    borderColor: 'rgba(255,255,255,0.8)',
    backgroundColor: dark ? colors.subtleSurface : 'rgba(255,255,255,0.5)',
  },
}));
