/*
 * Draws the two controls at the right of a ticket's header: a badge that leads to payment, and a
 * corner button whose job depends on the kind of ticket. Both act through callbacks in the shared
 * ticket props and keep no state, so progress such as printing arrives from above.
 */
import { ArrowRightIcon } from 'phosphor-react-native/src/icons/ArrowRight';
import { ArrowsLeftRightIcon } from 'phosphor-react-native/src/icons/ArrowsLeftRight';
import { PrinterIcon } from 'phosphor-react-native/src/icons/Printer';
import { StyleSheet, View } from 'react-native';
import { TinySpinner } from '@/ui/buttons/TinySpinner';
import { Touchable } from '@/ui/buttons/Touchable';
import { FULLY_ROUNDED, layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { ticketSizes } from './ticketLook';
import type { TicketPartProps } from './ticketProps';

export function UnpaidBadge({ order, face, actions, focused }: TicketPartProps) {
  // Without actions a press could do nothing, so the badge is left out and not merely disabled.
  if (!actions || !face.unpaidBadge) return null;
  const size = focused ? 14 : 10;
  return (
    <Touchable
      aria-label={`Collect payment for unpaid order ${order.number}`}
      hitSlop={{ top: 12, bottom: 12 }}
      onPress={() => actions.onPay(order)}
      style={[layout.row, styles.badge]}
    >
      <Text size={size} weight="semibold" color="#FFFFFF">
        {face.unpaidBadge}
      </Text>
      <ArrowRightIcon size={size} weight="bold" color="#FFFFFF" />
    </Touchable>
  );
}

/** Prints the ticket or, on a quick tab, moves it to a table. */
export function CornerButton(props: TicketPartProps & { color: string }) {
  const { order, face, actions, draft, draftBusy, printingId, focused, color } = props;
  const size = ticketSizes(focused).icon + 2;
  // The two jobs depend on different props: moving needs a draft that is not busy, printing needs
  // actions and no print under way. The optional calls below satisfy the types, since a button
  // without its handler is disabled.
  const { label, Icon, disabled, onPress } = face.isQuickTab
    ? {
        label: 'Move tab',
        Icon: ArrowsLeftRightIcon,
        disabled: !draft || Boolean(draftBusy),
        onPress: () => draft?.move(order.id),
      }
    : {
        label: 'Print kitchen ticket',
        Icon: PrinterIcon,
        disabled: !actions || Boolean(printingId),
        onPress: () => actions?.print(order),
      };
  // A print under way disables the button on each card that receives its id, but the spinner
  // belongs to one. With printingId 'a', card 'a' spins and card 'b' shows a dimmed printer.
  const isPrinting = printingId === order.id;

  // The outer view takes the touches of a disabled button, which would otherwise reach the header.
  return (
    <View collapsable={false} style={styles.corner}>
      <Touchable
        aria-label={`${label} ${order.number}`}
        disabled={disabled}
        onPress={onPress}
        style={styles.button}
      >
        {isPrinting ? (
          <TinySpinner size={size} color={color} />
        ) : (
          <View style={disabled && styles.dimmed}>
            <Icon size={size} color={color} />
          </View>
        )}
      </Touchable>
    </View>
  );
}

/**
 * The corner's margins of -10 cancel the button's padding at the top, right and bottom. The touch
 * area grows that way without making the header row taller.
 */
const styles = StyleSheet.create({
  badge: {
    gap: 2,
    paddingHorizontal: 6,
    paddingVertical: 4,
    borderRadius: FULLY_ROUNDED,
    backgroundColor: '#D91520',
  },
  corner: { marginLeft: 'auto', marginRight: -10, marginVertical: -10 },
  button: { padding: 10, paddingLeft: 6 },
  dimmed: { opacity: 0.35 },
});
