import { expect, test } from 'vitest';
import { tableLayout } from './list/columns';
import { boundsOf, parseFilterDate } from './list/filterDates';
import { reconcileTransactionRows } from './list/tabState';
import { paymentBadge } from './paymentBadge';
import { orderPaymentState, paymentDisplayStatus } from './paymentStatus';
import { adjustmentCurrency, pressAmountKey, refundInputAmount } from './refunds/refundAmounts';
import { dateTimeText, formatOrderNumber, relativeTime } from './transactionText';

const paid = { status: 'succeeded', amount: 1000, refundedAmount: 0 };
const cashDue = { ...paid, status: 'pending', paymentMethod: ' CASH ' };

test.each([
  [{ disputeStatus: 'needs_response', refundedAmount: 1000 }, 'disputed'],
  [{ disputeStatus: 'lost', refundedAmount: 1 }, 'dispute_lost'],
  [{ disputeStatus: 'won', refundedAmount: 1 }, 'partially_refunded'],
  [{ disputeStatus: 'won' }, 'dispute_won'],
  [{ refundedAmount: 1000 }, 'refunded'],
  [{ status: 'pending', paymentMethod: ' ', provider: 'cash' }, 'success_cash_due'],
  [{ status: 'pending', paymentMethod: 'card', provider: 'cash' }, 'pending'],
])('a payment with %j shows as %s', (fields, status) => {
  expect(paymentDisplayStatus({ ...paid, ...fields })).toBe(status);
});

test.each([
  [[], 'not_paid'],
  [[cashDue, cashDue], 'success_cash_due'],
  [[cashDue, { ...paid, status: 'pending' }], 'not_paid'],
  [[paid, { ...paid, refundedAmount: 1000 }], 'partially_refunded'],
  [['won', 'lost'].map((disputeStatus) => ({ ...paid, disputeStatus })), 'dispute_lost'],
])('an order paid with %j shows as %s', (payments, status) => {
  expect(paymentDisplayStatus(orderPaymentState(payments, 'not_paid'))).toBe(status);
});

test.each([
  ['12.5', 'GBP', 1250],
  ['19,99', 'GBP', 1999],
  ['1500', 'JPY', 1500],
  ['1.5', 'KWD', 1500],
  ['12.345', 'GBP', null],
  ['12.5', 'JPY', null],
  ['0.00', 'GBP', null],
  ['12.', 'GBP', null],
  ['90071992547409.92', 'GBP', null],
])('a refund of "%s" %s is %s', (text, currency, amount) => {
  expect(refundInputAmount(text, currency)).toBe(amount);
});

test.each([
  ['0 5 decimal decimal 1 2 3', 'GBP', '5.12'],
  ['decimal 0 delete 7', 'GBP', '0.7'],
  ['1 decimal 5', 'JPY', '15'],
  ['1 1 1 1 1 1 1 1 1 1 2 decimal 3', 'GBP', '1111111111.3'],
])('the keys %s in %s type %s', (keys, currency, typed) => {
  expect(keys.split(' ').reduce((text, key) => pressAmountKey(text, key, currency), '')).toBe(typed);
});

test.each([
  ['06-12T12:31', '06-12T12:30', 'Just now'],
  ['06-11T23:50', '06-12T00:10', '20m ago'],
  ['06-11T23:50', '06-12T01:00', 'Yesterday'],
  ['06-12T10:00', '06-12T12:59', '2h ago'],
  ['06-09T23:00', '06-12T01:00', '3d ago'],
  ['never', '06-12T01:00', '—'],
])('placed on %s and seen on %s reads %s', (placed, seen, text) => {
  expect(relativeTime(`2026-${placed}`, Date.parse(`2026-${seen}`))).toBe(text);
});

test('texts and badges cope with what the web API may send', () => {
  expect(['abc', 'web-AB12-X'].map(formatOrderNumber)).toEqual(['abc', 'WEB-ab12-x']);
  expect(dateTimeText('2026-06-02T09:05', 'not a locale', '2-digit')).toBe('02 Jun 2026, 09:05');
  expect([adjustmentCurrency(1250, 'GBP'), adjustmentCurrency(1250, 'JPY')]).toEqual(['£12.50', 'JP¥1,250']);
  const badges = [
    paymentBadge('American Express'),
    paymentBadge('Cash', 'visa'),
    paymentBadge('external_card'),
  ];
  expect(badges).toEqual(['amex', 'cash', 'unknown']);
});

test('a date range ends at the midnight after its last day, and an impossible date sets no bound', () => {
  expect(boundsOf({ from: '2024-02-30', to: '2024-02-29' })).toEqual({
    to: new Date(2024, 2, 1).toISOString(),
  });
  expect(['2024-2-03', '2024-13-01', '0099-01-01'].map(parseFilterDate)).toEqual([null, null, null]);
});

test('a reload keeps the objects of unchanged rows, and an unchanged list', () => {
  const rows = ['a', 'b'].map((id) => ({ id, order: { total: 1 } }));
  expect(reconcileTransactionRows(rows, structuredClone(rows))).toBe(rows);
  const [moved, changed] = reconcileTransactionRows(rows, [
    structuredClone(rows[1]!),
    { id: 'a', order: { total: 2 } },
  ]);
  expect(moved).toBe(rows[1]);
  expect(changed?.order.total).toBe(2);
});

test('the transactions tab fills its viewport, where the others scroll', () => {
  const fitted = tableLayout(
    'transactions',
    ['dailyOrder', 'orderNumber', 'refundedAmount', 'createdAt'],
    544,
  );
  expect(fitted.columns.map(({ id, width }) => `${id} ${width}`)).toEqual([
    'amount 88',
    'status 160',
    'paymentMethod 140',
    'reference 120',
  ]);
  expect(tableLayout('refunds', [], 544).width).toBe(1389);
});
