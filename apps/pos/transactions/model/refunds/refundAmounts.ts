import { createBoundedCache } from '@/lib/boundedCache';
import { DEFAULT_LOCALE } from '@/lib/currencyFormatting';

// The card provider counts in each currency's own minor unit, where the rest of the app always has two decimals.

const NO_DECIMALS = 'BIF CLP DJF GNF JPY KMF KRW MGA PYG RWF VND VUV XAF XOF XPF'.split(' ');
const THREE_DECIMALS = 'BHD JOD KWD OMR TND'.split(' ');
const MAX_WHOLE_DIGITS = 10;

export function paymentCurrencyDigits(currency: string): number {
  if (NO_DECIMALS.includes(currency)) return 0;
  return THREE_DECIMALS.includes(currency) ? 3 : 2;
}

/** A provider's amount as the rest of the app counts it. */
export const inHundredths = (amount: number, currency: string): number =>
  Math.round((amount * 100) / 10 ** paymentCurrencyDigits(currency));

/** Typed text as minor units above zero. The digits are joined, never multiplied, so nothing is rounded. */
export function refundInputAmount(text: string, currency: string): number | null {
  const digits = paymentCurrencyDigits(currency);
  const [, whole, fraction = ''] = /^(\d+)(?:[.,](\d+))?$/.exec(text) ?? [];
  if (!whole || fraction.length > digits) return null;
  const amount = Number(whole + fraction.padEnd(digits, '0'));
  return Number.isSafeInteger(amount) && amount > 0 ? amount : null;
}

export function refundInputText(amount: number, currency: string): string {
  const digits = paymentCurrencyDigits(currency);
  return (amount / 10 ** digits).toFixed(digits);
}

const cachedFormatter = createBoundedCache<Intl.NumberFormat>(8);

export function adjustmentCurrency(amount: number, currency: string): string {
  const build = () => new Intl.NumberFormat(DEFAULT_LOCALE, { style: 'currency', currency });
  return cachedFormatter(currency, build).format(amount / 10 ** paymentCurrencyDigits(currency));
}

/** The key is a digit, "decimal" or "delete". */
export function pressAmountKey(text: string, key: string, currency: string): string {
  const digits = paymentCurrencyDigits(currency);
  const [whole = '', fraction] = text.split('.');
  if (key === 'delete') return text.slice(0, -1);
  if (key === 'decimal') return digits === 0 || fraction !== undefined ? text : `${whole || '0'}.`;
  const isFull = fraction === undefined ? whole.length >= MAX_WHOLE_DIGITS : fraction.length >= digits;
  if (isFull) return text;
  return text === '0' ? key : text + key;
}
