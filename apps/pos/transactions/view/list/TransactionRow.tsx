/*
 * Draws one row of the table, choosing the content of each cell by column id. The row itself opens
 * the transaction, some cells are buttons that open it with their own order flag, and the checkbox
 * reports the row's id. The component is memoized, so row, table and both callbacks must keep
 * their identity between renders for a row to be skipped.
 */
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { Pressable } from '@/ui/buttons/Pressable';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text, type TextProps } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import type { ColumnId, TableLayout } from '../../model/list/columns';
import { paymentDisplayStatus } from '../../model/paymentStatus';
import type { PosTransaction, TransactionDetail } from '../../model/transaction';
import { amountText, dateTimeText, orderTitle } from '../../model/transactionText';
import { PaymentMethodLine } from '../badges/PaymentMethodLine';
import { TransactionStatus } from '../badges/TransactionStatus';
import { useTransactionStyles } from '../controls/transactionStyles';
import { DailyOrder } from './DailyOrder';
import { CheckboxCell, cellStyle } from './tableCells';

interface TransactionRowProps {
  row: PosTransaction;
  table: TableLayout;
  /**
   * A boolean and not the whole selection, so that a toggle redraws just the rows whose own state
   * has changed.
   */
  selected: boolean;
  onToggle(id: string): void;
  onOpen(detail: TransactionDetail): void;
}

/** The cells that are buttons, and whether each opens the order. */
const OPENS_ORDER: Partial<Record<ColumnId, boolean>> = {
  dailyOrder: true,
  orderNumber: true,
  reference: false,
};

/**
 * The props are spread last so that a cell can override the defaults, as createdAt does with two
 * lines and amount with a size of 15. A style passed in would replace layout.shrink, not add to
 * it.
 */
const CellText = (props: TextProps) => <Text size={14} numberOfLines={1} style={layout.shrink} {...props} />;

function cellContent(column: ColumnId, row: PosTransaction, fitted: boolean) {
  const { order, locale } = row;
  switch (column) {
    case 'dailyOrder':
      // Returns a fragment, so the badge and the lines become direct children of the cell and are
      // placed side by side by its row layout.
      if (fitted) return <DailyOrder order={order} />;
      return <CellText weight="medium">{orderTitle(order, { numbered: true })}</CellText>;
    case 'amount':
      return (
        <CellText size={15} weight="medium" adjustsFontSizeToFit>
          {amountText(row.amount, row)}
        </CellText>
      );
    case 'refundedAmount':
      return <CellText adjustsFontSizeToFit>{amountText(row.refundedAmount, row)}</CellText>;
    case 'status': {
      // Passed in the fitted table alone; otherwise the status stands without an order type.
      const orderType = fitted ? order.orderType : undefined;
      return (
        <TransactionStatus
          status={paymentDisplayStatus(row)}
          orderType={orderType}
          fontSize={16}
          iconSize={18}
        />
      );
    }
    case 'paymentMethod':
      return <PaymentMethodLine payment={row} iconWidth={26} />;
    case 'createdAt':
      return (
        <CellText numberOfLines={2} align="right">
          {dateTimeText(row.createdAt, locale, '2-digit')}
        </CellText>
      );
    // Columns without a case, such as orderNumber and reference, show the field of the row with
    // the same name. A column whose value needs formatting has to get a case above.
    default:
      return <CellText>{row[column]}</CellText>;
  }
}

export const TransactionRow = memo(function TransactionRow(props: TransactionRowProps) {
  const { row, table, selected, onToggle, onOpen } = props;
  const { colors } = useTheme();
  const shared = useTransactionStyles();
  return (
    <Pressable
      // Not "button": the row holds buttons of its own, and those cannot be nested.
      role="link"
      aria-label={`View transaction ${row.reference}`}
      onPress={() => onOpen({ row, order: false })}
      style={({ pressed }) => [
        shared.tableRow,
        { gap: table.gap },
        table.fitted && styles.roomy,
        selected && { backgroundColor: colors.navigationSelectedBackground },
        pressed && styles.pressed,
      ]}
    >
      {!table.fitted && (
        <CheckboxCell
          label={`Select transaction ${row.reference}`}
          selected={selected}
          onPress={() => onToggle(row.id)}
        />
      )}
      {table.columns.map((column) => {
        // Has three outcomes: dailyOrder gives true, reference gives false and amount gives
        // undefined. The check below is against undefined because false still means a button, one
        // that opens the transaction without the order flag.
        const order = OPENS_ORDER[column.id];
        // Shared by both branches so that plain cells and buttons get the same width and content.
        // The key is written out separately, as React warns about a key that arrives in a spread.
        const cell = {
          style: cellStyle(column, table),
          children: cellContent(column.id, row, table.fitted),
        };
        if (order === undefined) return <View key={column.id} {...cell} />;
        // The innermost touchable takes the press, so the row's own onPress does not run as well.
        return <Touchable key={column.id} {...cell} onPress={() => onOpen({ row, order })} />;
      })}
    </Pressable>
  );
});

const styles = StyleSheet.create({
  roomy: { minHeight: 56, paddingVertical: 5 },
  pressed: { opacity: 0.5 },
});
