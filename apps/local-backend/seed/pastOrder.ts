/*
 * Makes up one finished order with its lines, payment and any refund, without storing them. Apart
 * from the random ids, everything follows from the order number and the lists passed in:
 * remainders of the number pick the kind of visit, the dishes, the guest, the discount, the tip
 * and the refund. The same number and lists therefore give the same amounts on each run. Amounts
 * are whole minor units and are rounded where they are divided.
 */
import { randomUUID } from 'node:crypto';

export interface Regular {
  id: string;
  full_name: string;
  phone_e164: string;
}

interface Occasion {
  /** The order's number, which also decides what was ordered and how it was paid. */
  number: number;
  dailyNumber: number;
  dayId: string;
  /**
   * An ISO time, used for the order, its completion, the payment and any refund alike.
   */
  at: string;
  dishes: { id: string; title: string; price: number }[];
  regulars: Regular[];
}

/**
 * Picked by number modulo 7, so the order of entries matters: it decides which numbers are paid
 * through 'stripe' and can thus have a guest, a refund or a dispute.
 */
const VISITS = [
  { source: 'pos', type: 'dine_in', provider: 'external_card' },
  { source: 'pos', type: 'to_go', provider: 'cash' },
  { source: 'storefront', type: 'delivery', provider: 'stripe' },
  { source: 'pos', type: 'dine_in', provider: 'stripe' },
  { source: 'pos', type: 'quick_tab', provider: 'external_card' },
  { source: 'storefront', type: 'pickup', provider: 'stripe' },
  { source: 'pos', type: 'dine_in', provider: 'cash' },
];
const BRANDS = ['visa', 'mastercard', 'visa', 'amex', 'mastercard'];
const DISPUTES = ['under_review', 'won', 'lost'];
const ADDRESS = { address_line_1: '27 Amwell Street', city: 'London', postal_code: 'EC1R 1UN' };

/**
 * The list must not be empty: a remainder by 0 is NaN, and the cast would hide the undefined that
 * comes back.
 */
const inTurn = <Entry>(list: Entry[], turn: number) => list[turn % list.length] as Entry;

function linesOf({ number, dishes }: Occasion, orderId: string) {
  // One to four lines. Order 999 has 1 + 3 = 4; with 20 dishes its turns 4995, 5006, 5017 and 5028
  // pick places 15, 6, 17 and 8. Its lines at positions 0 and 3 have quantity 2.
  return Array.from({ length: 1 + (number % 4) }, (_, position) => {
    const { id, title, price } = inTurn(dishes, number * 5 + position * 11);
    const quantity = (number + position) % 3 === 0 ? 2 : 1;
    return {
      order_id: orderId,
      source_item_id: id,
      position,
      title_snapshot: title,
      quantity,
      unit_price_amount: price,
      line_total_amount: price * quantity,
      kds_status: 'ready',
    };
  });
}

/** What the card provider knows of a payment, and what became of it afterwards. */
function providerColumns(number: number, id: string, amount: number) {
  const reference = id.replaceAll('-', '');
  // Every sixth number is refunded, wholly if it also divides by 12, otherwise by a quarter: 996
  // in full, 990 by 750 of 3000. A refunded payment is never disputed; 957 divides by 11 but not
  // by 6, so it is.
  const isRefunded = number % 6 === 0;
  const refund = number % 12 === 0 ? amount : Math.round(amount / 4);
  return {
    provider_payment_id: `payment_${reference}`,
    provider_charge_id: `charge_${reference}`,
    card_brand: inTurn(BRANDS, number),
    card_last4: String(1000 + ((number * 7919) % 9000)),
    fee_amount: 20 + Math.round(amount * 0.015),
    refunded_amount: isRefunded ? refund : 0,
    dispute_status: !isRefunded && number % 11 === 0 ? inTurn(DISPUTES, number) : null,
  };
}

export type PastOrder = ReturnType<typeof pastOrder>;

/** The rows of one order that was served and paid for. */
export function pastOrder(occasion: Occasion) {
  const { number, at } = occasion;
  const { source, type, provider } = inTurn(VISITS, number);
  const [orderId, paymentId] = [randomUUID(), randomUUID()];
  const lines = linesOf(occasion, orderId);
  // The length check keeps inTurn away from an empty list. Other orders keep a null customer.
  const isKnown = provider === 'stripe' && occasion.regulars.length > 0;
  const guest = isKnown ? inTurn(occasion.regulars, number) : undefined;

  // Tax is a sixth of the discounted food and is not added to the total. Order 990 with 4000 of
  // food: discount 400, no delivery, no tip as the number is even, so amount 3600 and tax 600.
  const food = lines.reduce((sum, line) => sum + line.line_total_amount, 0);
  const discount = number % 10 === 0 ? Math.round(food / 10) : 0;
  const delivery = type === 'delivery' ? 250 : 0;
  const tip = type === 'dine_in' && number % 2 === 1 ? 300 : 0;
  const amount = food - discount + delivery + tip;
  // Left undefined for other providers, so spreading it into the payment adds no columns and
  // `refunds` stays empty.
  const card = provider === 'stripe' ? providerColumns(number, paymentId, amount) : undefined;
  const ofDay = { register_day_id: occasion.dayId, created_at: at, tip_amount: tip };
  const refund = { payment_id: paymentId, request_id: randomUUID(), status: 'succeeded', created_at: at };

  return {
    lines,
    order: {
      ...ofDay,
      id: orderId,
      order_number: String(number),
      daily_order_number: occasion.dailyNumber,
      order_source: source,
      fulfillment_type: type,
      fulfillment_snapshot: { tab_number: occasion.dailyNumber, ...(type === 'delivery' && ADDRESS) },
      status: 'delivered',
      payment_status: 'payment_confirmed',
      kds_completed_at: at,
      customer_id: guest?.id ?? null,
      customer_snapshot: { full_name: guest?.full_name, phone_e164: guest?.phone_e164 },
      food_subtotal_amount: food - discount,
      discount_amount: discount,
      delivery_fee_amount: delivery,
      tax_amount: Math.round((food - discount) / 6),
      customer_total_amount: amount,
    },
    payment: {
      ...ofDay,
      ...card,
      id: paymentId,
      order_id: orderId,
      provider,
      payment_method: provider === 'cash' ? 'cash' : 'card',
      amount,
      captured_amount: amount,
    },
    refunds: card?.refunded_amount
      ? [{ ...refund, register_day_id: occasion.dayId, amount: card.refunded_amount }]
      : [],
  };
}
