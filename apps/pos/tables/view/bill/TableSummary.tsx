import { useState } from 'react';
import { View } from 'react-native';
import { ItemDiscountEditor } from '@/item-config/view/sheets/ItemDiscountEditor';
import { ItemNoteEditor } from '@/item-config/view/sheets/ItemNoteEditor';
import { DEFAULT_CURRENCY, formatMinorCurrency } from '@/lib/currencyFormatting';
import type { ItemDiscount } from '@/tabs/model/itemDiscount';
import { tabDiscountTotals } from '@/tabs/model/orderLines';
import { ChargeRow, SummaryAdd, SummaryEdit, SummaryRemove, TabSummaryRow } from '@/tabs/view/TabSummaryRow';
import { tabSummaryStyles } from '@/tabs/view/tabStyles';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import type { BillChange } from '../../data/bill/tableBillApi';
import { runningTabTotal, type SessionTicket } from '../../model/sessionTicket';
import { billAmounts, billLines, type TableBill } from '../../model/tableBill';

interface TableSummaryProps {
  /** Null while it loads. */
  bill: TableBill | null;
  /** What is to be paid here, which the tickets tell before the bill does. */
  payableMinor: number;
  tickets: SessionTicket[];
  disabled: boolean;
  onChange(change: BillChange): void;
}

/** The bill keeps only what was taken off, however that was arrived at. */
const asAmount = (amountMinor: number): ItemDiscount | null =>
  amountMinor > 0 ? { mode: 'amount', value: amountMinor, amountMinor, excludeModifiers: false } : null;

/** What belongs to the whole table and not to one ticket: its note, discount, service charge and total. */
export function TableSummary({ bill, payableMinor, tickets, disabled, onChange }: TableSummaryProps) {
  const { colors } = useTheme();
  const [editor, setEditor] = useState<'note' | 'discount' | null>(null);
  const entries = bill?.entries ?? [];
  const { discountAmount, serviceChargeAmount } = billAmounts(entries);
  const currency = bill?.currency ?? tickets[0]?.currency ?? DEFAULT_CURRENCY;
  const money = (amount: number) => formatMinorCurrency(amount, currency);
  const isInert = disabled || entries.length === 0;
  const opens = (sheet: 'note' | 'discount') => ({ disabled: isInert, onPress: () => setEditor(sheet) });
  const saves = (change: BillChange) => ({ disabled: isInert, onPress: () => onChange(change) });

  return (
    <View style={[tabSummaryStyles.tabSummary, { borderColor: colors.tabHeaderBorder }]}>
      <TabSummaryRow label="Note">
        {bill?.note ? (
          <>
            <SummaryRemove label="Remove table note" {...saves({ action: 'note', value: '' })} />
            <SummaryEdit label="Edit table note" text={bill.note} {...opens('note')} />
          </>
        ) : (
          <SummaryAdd label="Add note" {...opens('note')} />
        )}
      </TabSummaryRow>
      <TabSummaryRow label="Discount">
        {discountAmount > 0 ? (
          <>
            <SummaryRemove label="Remove table discount" {...saves({ action: 'discount', value: null })} />
            <SummaryEdit
              label="Edit table discount"
              text={`−${money(discountAmount)}`}
              {...opens('discount')}
            />
          </>
        ) : (
          <SummaryAdd label="Add discount" {...opens('discount')} />
        )}
      </TabSummaryRow>
      {bill && (bill.serviceChargeConfigured || serviceChargeAmount > 0) && (
        <ChargeRow
          name="service charge"
          label={bill.serviceChargeLabel}
          value={serviceChargeAmount > 0 ? money(serviceChargeAmount) : null}
          onPress={() => onChange({ action: 'service_charge', value: true })}
          onClear={() => onChange({ action: 'service_charge', value: false })}
          disabled={isInert}
        />
      )}
      <TabSummaryRow label="Total">
        <Text style={tabSummaryStyles.tabSummaryTotal}>{money(payableMinor + runningTabTotal(tickets))}</Text>
      </TabSummaryRow>

      <ItemNoteEditor
        visible={editor === 'note'}
        title="Add note to tab"
        placeholder="For the bill, not the kitchen"
        initialValue={bill?.note ?? ''}
        onSave={(value) => onChange({ action: 'note', value })}
        onClose={() => setEditor(null)}
      />
      <ItemDiscountEditor
        visible={editor === 'discount'}
        title="Add discount to tab"
        currency={currency}
        {...tabDiscountTotals(billLines(entries))}
        initialValue={asAmount(discountAmount)}
        onSave={(value) => onChange({ action: 'discount', value })}
        onClose={() => setEditor(null)}
      />
    </View>
  );
}
