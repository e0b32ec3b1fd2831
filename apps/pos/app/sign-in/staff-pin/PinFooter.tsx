/*
 * Draws the actions along the bottom of the PIN pad and reports which one was pressed. The
 * situation decides whether the left button closes the register or signs the owner out, and which
 * action looks selected; the shift actions appear only when `offersShifts` is set. The footer
 * keeps no choice of its own: a press goes to `onChoose`, and the highlight changes when a new
 * situation comes back.
 */
import { CoffeeIcon } from 'phosphor-react-native/src/icons/Coffee';
import { PowerIcon } from 'phosphor-react-native/src/icons/Power';
import { SignInIcon } from 'phosphor-react-native/src/icons/SignIn';
import { SignOutIcon } from 'phosphor-react-native/src/icons/SignOut';
import type { ComponentType } from 'react';
import { StyleSheet, View } from 'react-native';
import { Easing } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { GlassButton } from '@/ui/buttons/GlassButton';
import { useSettled } from '@/ui/buttons/useSettled';
import { CloseRegisterIcon } from '@/ui/icons/CloseRegisterIcon';
import { layout } from '@/ui/layout';
import { type RisingMotion, RisingView } from '@/ui/RisingView';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import type { PinAction, PinPadSituation } from './model/pinPad';

/**
 * The least distance from the window's edges.
 */
const EDGE = 32;
/**
 * Coming in slows towards its end, and going out gathers speed and takes less time.
 */
const MOTION: RisingMotion = {
  distance: 50,
  fades: true,
  enter: { duration: 280, easing: Easing.bezier(0.33, 1, 0.68, 1) },
  exit: { duration: 220, easing: Easing.bezier(0.32, 0, 0.67, 0) },
};

interface Offer {
  action: PinAction;
  label: string;
  Icon: ComponentType<{ color: string; size: number }>;
}

const SIGN_OUT: Offer = { action: 'admin_sign_out', label: 'Owner sign out', Icon: PowerIcon };
/**
 * Listed in the order in which they stand from left to right.
 */
const SHIFT_OFFERS: Offer[] = [
  { action: 'clock_in', label: 'Clock in', Icon: SignInIcon },
  { action: 'clock_out', label: 'Clock out', Icon: SignOutIcon },
  { action: 'toggle_break', label: 'Take a break', Icon: CoffeeIcon },
];

function FooterAction({
  action,
  label,
  Icon,
  selected,
  ...button
}: Offer & { selected: boolean; disabled: boolean; onPress(): void }) {
  const { colors } = useTheme();
  // Closing gets the warning colour. It is also the one button allowed to shrink, since its label
  // contains the register's name and can be long; the text is then cut to one line.
  const closes = action === 'close_register';
  return (
    <GlassButton
      aria-label={label}
      height={50}
      borderRadius={24}
      backgroundColor={selected ? colors.glassBackgroundSelected : colors.glassBackground}
      angle={-78.75}
      blurIntensity={0}
      glassEffect={0.3}
      paintContainerBackground={false}
      {...button}
      style={closes && layout.shrink}
    >
      <View style={styles.action}>
        <View>
          <Icon size={20} color={closes ? colors.negativeColor : colors.iconColor} />
        </View>
        <Text
          weight="medium"
          color={closes ? 'negativeColor' : 'primaryText'}
          numberOfLines={1}
          style={layout.shrink}
        >
          {label}
        </Text>
      </View>
    </GlassButton>
  );
}

interface PinFooterProps {
  situation: PinPadSituation;
  offersShifts: boolean;
  busy: boolean;
  onChoose(action: PinAction): void;
}

export function PinFooter({ situation, offersShifts, busy, onChoose }: PinFooterProps) {
  const insets = useSafeAreaInsets();
  // Takes the larger value, not the sum: an inset of 20 still gives 32, and one of 44 gives 44.
  const placement = {
    left: Math.max(EDGE, insets.left),
    right: Math.max(EDGE, insets.right),
    bottom: Math.max(EDGE, insets.bottom),
  };
  // Built on each render because the label carries the register's name, which also makes it the
  // value that `useSettled` watches.
  const close: Offer = {
    action: 'close_register',
    label: `Close ${situation.registerName}`,
    Icon: CloseRegisterIcon,
  };
  // It comes up where staff have pressed to lock, and the next PIN would close the day.
  const mayClose = useSettled(close.label);
  // `offer === close` compares identity, which holds because `close` is made and used within the
  // same render. The delay therefore applies to closing alone, and the other actions can be
  // pressed at once.
  const button = (offer: Offer) => (
    <FooterAction
      key={offer.action}
      {...offer}
      selected={offer.action === situation.chosenAction}
      disabled={offer === close && !mayClose}
      onPress={() => onChoose(offer.action)}
    />
  );

  // A closed register has nothing left to close and a delegate isn't offered it, so both get the
  // owner's sign-out in that place. While busy, the whole row ignores touches through
  // `pointerEvents`, without `disabled` being set on each button.
  return (
    <RisingView motion={MOTION} style={[styles.footer, placement, busy && styles.untouchable]}>
      <View style={styles.actions}>
        {button(situation.registerClosed || situation.delegate ? SIGN_OUT : close)}
        {offersShifts && <View style={styles.group}>{SHIFT_OFFERS.map(button)}</View>}
      </View>
    </RisingView>
  );
}

/**
 * With no shift group, `space-between` leaves the single button at the left edge.
 */
const styles = StyleSheet.create({
  footer: { position: 'absolute' },
  actions: { flexDirection: 'row', justifyContent: 'space-between', gap: 12 },
  untouchable: { pointerEvents: 'none' },
  group: { flexDirection: 'row', gap: 12 },
  action: { flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 20 },
});
