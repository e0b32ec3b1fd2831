import { z } from 'zod';
import { amount, flag, optionalText } from '@/lib/answers';

/** What the web API answers when a payment link is created to be scanned from a printed slip. */
export const qrPaymentLink = z.object({
  /** A PNG data URL. */
  qrImage: z.string(),
  /** Modules per side of the symbol, 21 to 177. */
  qrModules: z.int(),
  url: z.string(),
  currency: z.string(),
  totalAmountMinor: amount,
  placedAt: z.string(),
  restaurantName: optionalText,
  isTest: flag,
});

export type QrPaymentLink = z.infer<typeof qrPaymentLink>;
