import { useMemo } from 'react';
import { StyleSheet, View } from 'react-native';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { useStore } from '@/lib/useStore';
import { useTill } from '@/session/view/useTill';
import { PosButton } from '@/ui/buttons/PosButton';
import { useVisibleEffect } from '@/ui/screens/screenEffects';
import { createTableSummary } from '../../data/bill/tableSummary';
import type { SessionTickets } from '../../data/sessionTickets';
import { isPayable, ticketsTotal } from '../../model/sessionTicket';
import { billAmounts } from '../../model/tableBill';
import { TableSummary } from './TableSummary';

interface TableBillFooterProps {
  list: SessionTickets;
  /** A checkout is opening or open. */
  busy: boolean;
  disabled: boolean;
  onPay(): void;
}

/** Under the tickets: the table's summary, and the button that pays it. */
export function TableBillFooter({ list, busy, disabled, onPay }: TableBillFooterProps) {
  const staffId = useTill().staff.id;
  const summary = useMemo(() => createTableSummary(list, staffId), [list, staffId]);
  const { bill, billed, saving, ended } = useStore(summary.store);
  const { tickets, summaryRevision } = useStore(list.store);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the bill changes with the tickets and with the session
  useVisibleEffect(() => {
    if (tickets) void summary.load();
    return summary.cancelLoad;
  }, [summary, tickets, summaryRevision]);

  if (ended) return null;
  const payable = tickets?.filter(isPayable) ?? [];
  const total = bill && billed === tickets ? billAmounts(bill.entries).totalAmount : ticketsTotal(payable);
  return (
    <>
      <TableSummary
        bill={bill}
        payableMinor={total}
        tickets={tickets ?? []}
        disabled={saving || disabled}
        onChange={summary.save}
      />
      {payable.length > 0 && (
        <View style={styles.pay}>
          <PosButton
            label="Pay"
            value={formatMinorCurrency(total, payable[0]?.currency)}
            busy={busy}
            disabled={saving || disabled}
            onPress={onPay}
          />
        </View>
      )}
    </>
  );
}

const styles = StyleSheet.create({ pay: { height: 50, marginHorizontal: 10, marginBottom: 10 } });
