/*
 * Groups a report's saved breakdown by sales channel and puts channels and order types in print
 * order. Entries that fail isChannelRow are dropped before the grouping, so they count neither as
 * a line nor in a channel's sum. Each channel comes back with a label, card and cash sums in minor
 * units, and its order types in the same shape.
 */
import { groupBy, sumBy } from '@/lib/collections';
import { isRecord } from '@/lib/json';

export type ChannelBreakdownRow = {
  channel: string;
  order_type: string;
  payment_count: number;
  card_minor: number;
  cash_minor: number;
};

export const orderTypes: Record<string, string> = {
  dine_in: 'Dine in',
  to_go: 'Takeaway',
  pickup: 'Pickup',
  delivery: 'Delivery',
  quick_tab: 'Quick tabs',
};

export const orderSequence = ['dine_in', 'to_go', 'pickup', 'delivery', 'quick_tab'];
const ONLINE_SEQUENCE = ['delivery', 'pickup'];
/**
 * The order of the keys matters too: reportChannels prints the channels in it.
 */
const CHANNEL_LABELS: Record<string, string> = { storefront: 'Online', pos: 'In store' };

/**
 * Number.isFinite does not convert, so an amount saved as the string "50" fails along with NaN and
 * a missing value.
 */
export function isChannelRow(value: unknown): value is ChannelBreakdownRow {
  return (
    isRecord(value) &&
    typeof value.channel === 'string' &&
    typeof value.order_type === 'string' &&
    [value.payment_count, value.card_minor, value.cash_minor].every(Number.isFinite)
  );
}

/** Sorted by the sequence; what it does not name comes last, in the order given. */
function inSequence<Row>(rows: Row[], sequence: string[], nameOf: (row: Row) => string): Row[] {
  // Names outside the sequence share the rank just past its end, and the stable sort then keeps
  // them in their given order.
  const rank = (row: Row) =>
    sequence.includes(nameOf(row)) ? sequence.indexOf(nameOf(row)) : sequence.length;
  return [...rows].sort((a, b) => rank(a) - rank(b));
}

function totalled(label: string, rows: ChannelBreakdownRow[]) {
  return { label, card: sumBy(rows, (row) => row.card_minor), cash: sumBy(rows, (row) => row.cash_minor) };
}

/** Each channel's takings with those of its order types, in the order in which reports show them. */
export function reportChannels(breakdown: unknown[]) {
  const channels = [...groupBy(breakdown.filter(isChannelRow), (row) => row.channel)];
  return inSequence(channels, Object.keys(CHANNEL_LABELS), ([channel]) => channel).map(([channel, rows]) => {
    const sequence = channel === 'storefront' ? ONLINE_SEQUENCE : orderSequence;
    // Each saved row makes its own line, and an order type without a label shows its raw name,
    // such as "catering".
    const types = inSequence(rows, sequence, (row) => row.order_type).map((row) =>
      totalled(orderTypes[row.order_type] ?? row.order_type, [row]),
    );
    return { ...totalled(CHANNEL_LABELS[channel] ?? 'Other', rows), types };
  });
}
