import { CheckIcon } from 'phosphor-react-native/src/icons/Check';
import { CopyIcon } from 'phosphor-react-native/src/icons/Copy';
import { PencilSimpleIcon } from 'phosphor-react-native/src/icons/PencilSimple';
import { TrashIcon } from 'phosphor-react-native/src/icons/Trash';
import type { ComponentType, ReactNode } from 'react';
import { View } from 'react-native';
import { TinySpinner } from '@/ui/buttons/TinySpinner';
import { Touchable, type TouchableProps } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { costly } from '@/ui/taps/tapGuard';
import { useShifting } from '@/ui/taps/useShifting';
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
  if (needsAcceptance) return { action: 'accept', text: 'Accept order', spoken: 'Accept' } as const;
  if (isDone) return { action: 'reopen', text: 'Reopen ticket', spoken: 'Reopen' } as const;
  return { action: 'complete', text: 'Mark all ready', spoken: 'Mark all ready for' } as const;
}

/** `step` is what its buttons do, which another display can change. */
function Footer({ step, children }: { step: string; children: ReactNode }) {
  return (
    <View ref={useShifting([step])} style={[layout.row, useStyles().footer]}>
      {children}
    </View>
  );
}

/** With `overflows`, some items are out of sight, and nobody should call the ticket ready without seeing them. */
export function TicketFooter(props: TicketPartProps & { overflows: boolean }) {
  const { order, face, actions, draft, draftBusy, focused, overflows } = props;
  const theme = useTheme();

  if (draft) {
    const shared = { focused, disabled: draftBusy };
    return (
      <Footer step="draft">
        <FooterButton
          {...shared}
          text="Edit tab"
          Icon={PencilSimpleIcon}
          onPress={() => draft.open(order.id)}
        />
        <FooterButton
          {...shared}
          ref={costly}
          text="Void tab"
          Icon={TrashIcon}
          color={theme.colors.negativeColor}
          busy={draftBusy}
          onPress={() => draft.voidTab(order.id)}
        />
      </Footer>
    );
  }

  const { action, text, spoken } = nextStep(face);
  return (
    <Footer step={overflows ? 'show' : action}>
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
          // Keyed, so that a finger already on it does not do the next step.
          key={action}
          ref={costly}
          aria-label={`${spoken} order ${order.number}`}
          text={text}
          Icon={CheckIcon}
          busy={face.awaitingSave}
          focused={focused}
          onPress={() => actions?.act({ orderId: order.id, revision: order.revision, action })}
        />
      )}
    </Footer>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  footer: { borderTopWidth: 1, borderColor: colors.elevatedDivider },
  button: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 7 },
}));
