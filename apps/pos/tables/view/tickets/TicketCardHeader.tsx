import type { Icon } from 'phosphor-react-native';
import { CaretDownIcon } from 'phosphor-react-native/src/icons/CaretDown';
import { CaretUpIcon } from 'phosphor-react-native/src/icons/CaretUp';
import { CheckCircleIcon } from 'phosphor-react-native/src/icons/CheckCircle';
import { ClockIcon } from 'phosphor-react-native/src/icons/Clock';
import { WarningCircleIcon } from 'phosphor-react-native/src/icons/WarningCircle';
import { StyleSheet, View } from 'react-native';
import { sumBy } from '@/lib/collections';
import { GlassSurface } from '@/ui/glass/GlassSurface';
import { layout } from '@/ui/layout';
import { SmallText, Text } from '@/ui/Text';
import { SlotAccordionHeader } from '@/ui/tabs/SlotAccordionHeader';
import { darkColors, lightColors, type ThemeMode } from '@/ui/theme/colors';
import { useTheme } from '@/ui/theme/useTheme';
import { DRAFT_COLOR, IN_PROGRESS_COLOR } from '../../model/sessionBadge';
import { type SessionTicket, type TicketStatus, ticketNumber } from '../../model/sessionTicket';

const NEEDS_ATTENTION = { icon: WarningCircleIcon, light: DRAFT_COLOR, dark: DRAFT_COLOR };
const UNDER_WAY = { icon: ClockIcon, light: '#805600', dark: IN_PROGRESS_COLOR };
const STATUS_LOOKS: Record<TicketStatus, { icon: Icon } & Record<ThemeMode, string>> = {
  Draft: NEEDS_ATTENTION,
  Declined: NEEDS_ATTENTION,
  Scheduled: UNDER_WAY,
  'In progress': UNDER_WAY,
  Ready: { icon: CheckCircleIcon, light: lightColors.positiveColor, dark: '#1DAB48' },
  Fired: { icon: CheckCircleIcon, light: lightColors.secondaryText, dark: darkColors.secondaryText },
};

interface TicketCardHeaderProps {
  ticket: SessionTicket;
  title: string;
  status: TicketStatus;
  expanded: boolean;
  onPress(): void;
}

export function TicketCardHeader({ ticket, title, status, expanded, onPress }: TicketCardHeaderProps) {
  const { colors, mode } = useTheme();
  const { icon: StatusIcon, [mode]: statusColor } = STATUS_LOOKS[status];
  const Caret = expanded ? CaretUpIcon : CaretDownIcon;
  const number = ticketNumber(ticket);
  const count = sumBy(ticket.order_items, (item) => item.quantity);
  const items = `${count} ${count === 1 ? 'item' : 'items'}`;
  // Guests who pay apart leave tickets behind that all look alike.
  const paid = ticket.payment_status === 'payment_confirmed' && 'Paid';
  return (
    <SlotAccordionHeader expanded={expanded} label={`${title}, ${status}, ${items}`} onPress={onPress}>
      <View style={[layout.row, styles.header]}>
        <GlassSurface fitContent>
          <View style={[layout.centered, styles.badge]}>
            <Text size={16} weight="semibold">
              {number}
            </Text>
          </View>
        </GlassSurface>
        <View style={[layout.fill, styles.words]}>
          <View style={[layout.row, styles.status]}>
            <Text weight="medium" color={statusColor}>
              {status}
            </Text>
            <StatusIcon size={16} weight="fill" color={statusColor} />
          </View>
          <SmallText numberOfLines={1}>
            {[`Ticket ${number}`, ticket.fulfillment_snapshot?.course, items, paid]
              .filter(Boolean)
              .join(' • ')}
          </SmallText>
        </View>
        <Caret size={18} color={colors.secondaryText} />
      </View>
    </SlotAccordionHeader>
  );
}

const styles = StyleSheet.create({
  header: { gap: 12 },
  badge: { height: 36, minWidth: 36, paddingHorizontal: 8 },
  words: { gap: 2 },
  status: { gap: 5 },
});
