/*
 * Offers the actions at the foot of a card. A draft gets edit and void; a sent ticket gets one
 * button, which either takes the next step in its life or, when items are hidden, opens the full
 * view. The step is derived from the face on each render, so the button changes meaning under the
 * finger, and a short guard keeps a second tap from taking the new step.
 */
import { CheckIcon } from 'phosphor-react-native/src/icons/Check';
import { CopyIcon } from 'phosphor-react-native/src/icons/Copy';
import { PencilSimpleIcon } from 'phosphor-react-native/src/icons/PencilSimple';
import { TrashIcon } from 'phosphor-react-native/src/icons/Trash';
import { type ComponentType, useRef } from 'react';
import { View } from 'react-native';
import { TinySpinner } from '@/ui/buttons/TinySpinner';
import { Touchable, type TouchableProps } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import type { TicketFace } from '../../model/ticketFace';
import { prepColor, ticketSizes } from './ticketLook';
import type { TicketPartProps } from './ticketProps';

interface FooterButtonProps extends TouchableProps {
  text: string;
  Icon: ComponentType<{ size: number; color: string }>;
  iconLast?: boolean;
  color?: string;
  busy?: boolean;
  focused: boolean;
}

function FooterButton({ text, Icon, iconLast, color, busy, focused, ...button }: FooterButtonProps) {
  const styles = useStyles();
  const { colors } = useTheme();
  const sizes = ticketSizes(focused);
  const ink = color ?? colors.primaryText;
  // Busy swaps the icon for a spinner of the same size, so the text stays put. It does not disable
  // the button; a caller that wants this passes disabled as well.
  const Mark = busy ? TinySpinner : Icon;
  return (
    <Touchable
      {...button}
      aria-busy={busy}
      style={[styles.button, { minHeight: sizes.footer, flexDirection: iconLast ? 'row-reverse' : 'row' }]}
    >
      <Mark size={sizes.icon} color={ink} />
      <Text size={sizes.item} weight="medium" color={ink}>
        {text}
      </Text>
    </Touchable>
  );
}

function nextStep({ needsAcceptance, isDone }: TicketFace) {
  // Acceptance comes first, so an order that needs it can be neither completed nor reopened from
  // here. The spoken form goes before the order number, as in "Mark all ready for order 12".
  if (needsAcceptance) return { action: 'accept', text: 'Accept order', spoken: 'Accept' } as const;
  if (isDone) return { action: 'reopen', text: 'Reopen ticket', spoken: 'Reopen' } as const;
  return { action: 'complete', text: 'Mark all ready', spoken: 'Mark all ready for' } as const;
}

const SLIP_MS = 500;

/** Has a double tap take one step, and not the next one as well. */
function useOneStep(step: string, take: () => void) {
  // Minus infinity lets the first press through, whatever the step has become by then.
  const last = useRef({ step, at: -Infinity });
  return () => {
    const now = performance.now();
    // Holds back a press only if the step has changed since the last one taken: accept at 10,000
    // blocks complete at 10,350 but not at 10,600. A blocked press leaves the record alone, so
    // repeated tapping cannot extend the wait.
    if (step !== last.current.step && now - last.current.at < SLIP_MS) return;
    last.current = { step, at: now };
    take();
  };
}

/** With `overflows`, some items are out of sight, and nobody should call the ticket ready without seeing them. */
export function TicketFooter(props: TicketPartProps & { overflows: boolean }) {
  const { order, face, actions, draft, draftBusy, mayVoid, focused, overflows } = props;
  const theme = useTheme();
  const styles = useStyles();
  const { action, text, spoken } = nextStep(face);
  // Sends the revision this card was drawn from along with the action, so the receiver can tell
  // which state of the order was on screen.
  const takeStep = useOneStep(action, () =>
    actions?.act({ orderId: order.id, revision: order.revision, action }),
  );

  if (draft) {
    // Void sets disabled again after the spread, which adds the permission to the busy check.
    // While a draft is busy both buttons are disabled, but only Void shows the spinner.
    const shared = { focused, disabled: draftBusy };
    return (
      <View style={[layout.row, styles.footer]}>
        <FooterButton
          {...shared}
          text="Edit tab"
          Icon={PencilSimpleIcon}
          onPress={() => draft.open(order.id)}
        />
        <FooterButton
          {...shared}
          text="Void tab"
          Icon={TrashIcon}
          color={theme.colors.negativeColor}
          busy={draftBusy}
          disabled={draftBusy || !mayVoid}
          onPress={() => draft.voidTab(order.id)}
        />
      </View>
    );
  }

  // Overflow replaces the step button completely, so accepting and reopening also wait behind
  // "Show all", not just completing.
  return (
    <View style={[layout.row, styles.footer]}>
      {overflows ? (
        <FooterButton
          aria-label={`Show all items for order ${order.number}`}
          text="Show all"
          Icon={CopyIcon}
          iconLast
          color={prepColor('ready', theme)}
          focused={focused}
          onPress={() => actions?.onFocus(order.id)}
        />
      ) : (
        <FooterButton
          aria-label={`${spoken} order ${order.number}`}
          text={text}
          Icon={CheckIcon}
          busy={face.awaitingSave}
          focused={focused}
          onPress={takeStep}
        />
      )}
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  footer: { borderTopWidth: 1, borderColor: colors.elevatedDivider },
  button: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 7 },
}));
