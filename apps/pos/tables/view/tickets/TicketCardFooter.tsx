import type { Icon } from 'phosphor-react-native';
import { FlowArrowIcon } from 'phosphor-react-native/src/icons/FlowArrow';
import { ListPlusIcon } from 'phosphor-react-native/src/icons/ListPlus';
import { PrinterIcon } from 'phosphor-react-native/src/icons/Printer';
import { View } from 'react-native';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { openDraft } from '@/tabs/data/handOffs';
import { TinySpinner } from '@/ui/buttons/TinySpinner';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { type SessionTicket, type TicketStatus, ticketAction } from '../../model/sessionTicket';
import type { TicketActions } from './useTicketActions';

interface FooterButtonProps {
  label: string;
  onPress(): void;
  icon?: Icon;
  divider?: boolean;
  iconOnly?: boolean;
  busy?: boolean;
  disabled?: boolean;
}

function TicketFooterButton({
  label,
  onPress,
  icon: Glyph,
  divider,
  iconOnly,
  busy,
  disabled,
}: FooterButtonProps) {
  const styles = useStyles();
  const { colors } = useTheme();
  return (
    <Touchable
      aria-label={label}
      aria-busy={busy}
      disabled={disabled || busy}
      onPress={onPress}
      style={[
        layout.centered,
        styles.button,
        iconOnly ? styles.square : layout.fill,
        divider && styles.divided,
      ]}
    >
      <View style={[layout.row, styles.face, disabled && !busy && styles.disabled]}>
        {busy ? (
          <TinySpinner size={18} color={colors.iconColor} />
        ) : (
          Glyph && <Glyph size={18} color={colors.iconColor} />
        )}
        {!iconOnly && (
          <Text weight="medium" numberOfLines={1}>
            {label}
          </Text>
        )}
      </View>
    </Touchable>
  );
}

export interface TicketControls {
  ticket: SessionTicket;
  actions: TicketActions;
  onMove(tabId: string): void;
  onPay(): void;
}

export function TicketCardFooter(props: TicketControls & { title: string; status: TicketStatus }) {
  const { ticket, title, status, onMove, onPay } = props;
  const { unfire, print, creating, ending } = props.actions;
  const styles = useStyles();
  const { draftTab } = ticket;
  const action = ticketAction(ticket, status);
  const movableTabId = status === 'Scheduled' ? null : ticket.pos_tab_id;
  const sharesRow = !!(action || movableTabId);
  const total = formatMinorCurrency(ticket.customer_total_amount, ticket.currency);

  return (
    <View style={styles.footer}>
      {action === 'pay' && (
        <TicketFooterButton label={`Pay ticket · ${total}`} disabled={creating || ending} onPress={onPay} />
      )}
      {action === 'unfire' && (
        <TicketFooterButton
          label="Unfire ticket"
          icon={ListPlusIcon}
          busy={unfire.target === ticket.id}
          disabled={unfire.target !== null}
          onPress={() => unfire.start(ticket.id)}
        />
      )}
      {action === 'edit' && draftTab && (
        <TicketFooterButton label="Edit ticket" icon={ListPlusIcon} onPress={() => openDraft(draftTab)} />
      )}
      {!!movableTabId && (
        <TicketFooterButton
          label="Move ticket"
          icon={FlowArrowIcon}
          divider={!!action}
          disabled={creating}
          onPress={() => onMove(movableTabId)}
        />
      )}
      <TicketFooterButton
        label={`Print ${title}`}
        icon={PrinterIcon}
        iconOnly={sharesRow}
        divider={sharesRow}
        busy={print.target === ticket.id}
        disabled={print.target !== null}
        onPress={() => print.start(ticket.id)}
      />
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  footer: { flexDirection: 'row', borderTopWidth: 1, borderColor: colors.tabHeaderBorder },
  button: { minHeight: 46 },
  square: { width: 46 },
  divided: { borderLeftWidth: 1, borderColor: colors.tabHeaderBorder },
  face: { gap: 8 },
  disabled: { opacity: 0.5 },
}));
