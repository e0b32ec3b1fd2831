import { useMemo, useState } from 'react';
import { View } from 'react-native';
import { formatInstant } from '@/lib/zonedTime';
import { TabItemContent } from '@/tabs/view/TabItemContent';
import { tabItemStyles } from '@/tabs/view/tabStyles';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { type SessionTicket, ticketLines, ticketStatus, ticketTitle } from '../../model/sessionTicket';
import { TicketCardFooter, type TicketControls } from './TicketCardFooter';
import { TicketCardHeader } from './TicketCardHeader';

function TicketLines({ ticket }: { ticket: SessionTicket }) {
  const styles = useStyles();
  const lines = useMemo(() => ticketLines(ticket), [ticket]);
  const firesAt = ticket.draftTab?.fireScheduledAt;
  return (
    <>
      {lines.map((line, index) => (
        <View key={line.id} style={[tabItemStyles.lineItemButton, styles.line, index > 0 && styles.divided]}>
          <TabItemContent item={line} currency={ticket.currency} />
        </View>
      ))}
      {lines.length === 0 && (
        <Text color="secondaryText" style={styles.remark}>
          No items yet
        </Text>
      )}
      {!!firesAt && (
        <Text color="secondaryText" style={styles.remark}>
          {`Fires at ${formatInstant(firesAt, { hour: '2-digit', minute: '2-digit' })}`}
        </Text>
      )}
    </>
  );
}

/** A ticket that folds open to its lines and to what can be done with it. Drafts start open. */
export function SessionTicketCard({ tableName, ...controls }: TicketControls & { tableName: string }) {
  const { ticket } = controls;
  const styles = useStyles();
  const [expanded, setExpanded] = useState(!!ticket.draftTab);
  const heading = { title: ticketTitle(ticket, tableName), status: ticketStatus(ticket) };
  return (
    <View role="group" aria-label={heading.title}>
      <TicketCardHeader
        ticket={ticket}
        {...heading}
        expanded={expanded}
        onPress={() => setExpanded(!expanded)}
      />
      {expanded && (
        <View style={styles.body}>
          <TicketLines ticket={ticket} />
          <TicketCardFooter {...controls} {...heading} />
        </View>
      )}
    </View>
  );
}

const useStyles = themedStyles(({ colors, dark }) => ({
  body: {
    marginBottom: 7,
    borderBottomLeftRadius: 12,
    borderBottomRightRadius: 12,
    backgroundColor: dark ? 'rgba(255,255,255,0.04)' : 'rgba(255,255,255,0.45)',
  },
  line: { borderRadius: 0 },
  divided: { borderTopWidth: 1, borderColor: colors.tabHeaderBorder },
  remark: { paddingHorizontal: 15, paddingVertical: 12 },
}));
