/*
 * Draws one digit box of the code field, with a focus ring that follows the active prop. The box
 * takes no input and never gains the real focus, so the ring is driven by hand.
 */
import { useEffect } from 'react';
import Animated from 'react-native-reanimated';
import { useFocusRing } from '@/ui/inputs/useFocusRing';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useStableCallback } from '@/ui/useStableCallback';

export function OtpSlot({ digit, active }: { digit: string; active: boolean }) {
  const styles = useStyles();
  const focusRing = useFocusRing('default');
  // Keeps one identity across renders, so the effect below runs on mount and when active changes,
  // not for each typed digit.
  const animate = useStableCallback(focusRing.animate);
  useEffect(() => animate(active ? 'focus' : 'blur'), [active, animate]);
  return (
    <Animated.View style={[styles.slot, focusRing.style]}>
      <Text size={18} weight="medium">
        {digit}
      </Text>
    </Animated.View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  slot: {
    flex: 1,
    height: 45,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderRadius: 11,
    backgroundColor: colors.inputBackground,
  },
}));
