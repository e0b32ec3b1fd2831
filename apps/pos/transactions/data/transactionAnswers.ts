import { z } from 'zod';
import { amount, flag, nullableText, optionalAmount, optionalText } from '@/lib/answers';
import type { TransactionsPage } from '../model/list/transactionsQuery';
import type { PaymentAdjustments } from '../model/refunds/adjustments';
import type { SavedReport } from '../model/reports/savedReport';

const texts = z.array(z.string()).catch([]);
const absentText = z.string().optional().catch(undefined);

const payment = z.object({
  id: z.string(),
  type: optionalText,
  amount,
  refundedAmount: optionalAmount,
  reference: optionalText,
  providerChargeId: absentText,
  provider: optionalText,
  paymentMethod: optionalText,
  card: z.object({ brand: z.string(), last4: optionalText }).optional().catch(undefined),
  status: optionalText,
  disputeStatus: nullableText,
  isTest: flag,
  createdAt: z.string(),
});

const item = z.object({
  id: z.string(),
  title: optionalText,
  quantity: optionalAmount,
  options: texts,
  unitPriceAmount: optionalAmount,
  lineTotalAmount: optionalAmount,
});

const order = z.object({
  id: z.string(),
  orderNumber: z.coerce.string(),
  dailyOrderNumber: z.int().nullable().catch(null),
  status: optionalText,
  paymentStatus: optionalText,
  orderType: optionalText,
  placedAt: optionalText,
  locale: optionalText,
  currency: z.string(),
  customerId: nullableText,
  customerName: nullableText,
  customerPhone: nullableText,
  deliveryZoneName: nullableText,
  deliveryAddress: nullableText,
  deliveryInstructions: nullableText,
  requestUtensils: flag,
  items: z.array(item).catch([]),
  subtotalAmount: optionalAmount,
  deliveryFeeAmount: optionalAmount,
  serviceFeeAmount: optionalAmount,
  tipAmount: optionalAmount,
  discountAmount: optionalAmount,
  taxLabel: optionalText,
  taxInclusive: flag,
  taxAmount: optionalAmount,
  totalAmount: amount,
  payments: z.array(payment).catch([]),
});

export const transactionsPage = z.object({
  rows: z.array(
    payment.extend({ currency: z.string(), locale: optionalText, orderNumber: z.coerce.string(), order }),
  ),
  total: z.int(),
  page: z.int(),
  statuses: texts,
  paymentMethods: texts,
  testMode: flag,
}) satisfies z.ZodType<TransactionsPage>;

export const paymentAdjustments = z.object({
  canRefund: flag,
  payments: z.array(
    z.object({
      id: z.string(),
      payment_transaction_id: z.string(),
      currency: z.string(),
      gross_amount: amount,
      refunded_amount: amount,
      remaining: amount,
      status: optionalText,
      dispute_status: nullableText,
      refundRequestId: optionalText,
      refunds: z
        .array(z.object({ id: z.string(), amount, status: optionalText, failure_message: nullableText }))
        .catch([]),
    }),
  ),
}) satisfies z.ZodType<PaymentAdjustments>;

const reportType = z.enum(['x', 'z']).optional().catch(undefined);

/** Its figures pass as they are: each is judged where it is shown, and reads "Pending" if it is no number. */
const reportSnapshot = z.looseObject({
  restaurant_name: absentText,
  register_name: absentText,
  currency: absentText,
  timezone: absentText,
  report_type: reportType,
  period_start: absentText,
  as_of: z.string().min(1),
});

export const savedReport = z.object({
  id: z.string().min(1),
  business_date: optionalText,
  generated_at: z.string().min(1),
  source: optionalText,
  is_test: flag,
  report_type: reportType,
  snapshot: reportSnapshot,
}) satisfies z.ZodType<SavedReport>;
