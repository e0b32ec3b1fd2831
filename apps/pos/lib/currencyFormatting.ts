import { createBoundedCache } from './boundedCache';

export const DEFAULT_CURRENCY = 'GBP';
export const DEFAULT_LOCALE = 'en-GB';

type Setting = string | null | undefined;

const TWO_DECIMALS = { minimumFractionDigits: 2, maximumFractionDigits: 2 };
const cachedLocale = createBoundedCache<string>(32);
const cachedFormatter = createBoundedCache<Intl.NumberFormat>(32);

const validCurrency = (currency: Setting) =>
  currency && /^[A-Z]{3}$/.test(currency) ? currency : DEFAULT_CURRENCY;

export function canonicalLocale(locale: Setting): string {
  const tag = locale || DEFAULT_LOCALE;
  return cachedLocale(tag, () => {
    try {
      return Intl.getCanonicalLocales(tag)[0] ?? DEFAULT_LOCALE;
    } catch {
      return DEFAULT_LOCALE;
    }
  });
}

function plainFormatter(locale: Setting): Intl.NumberFormat {
  const tag = canonicalLocale(locale);
  return cachedFormatter(tag, () => new Intl.NumberFormat(tag, TWO_DECIMALS));
}

function currencyFormatter(currency: Setting, locale: Setting): Intl.NumberFormat {
  const tag = canonicalLocale(locale);
  const code = validCurrency(currency);
  return cachedFormatter(
    `${tag} ${code}`,
    () =>
      new Intl.NumberFormat(tag, {
        style: 'currency',
        currency: code,
        currencyDisplay: 'narrowSymbol',
        ...TWO_DECIMALS,
      }),
  );
}

export function formatMinorCurrency(amountMinor: number, currency?: Setting, locale?: Setting): string {
  // Negating a zero amount gives -0, which would be shown as "-£0.00".
  return currencyFormatter(currency, locale).format(amountMinor === 0 ? 0 : amountMinor / 100);
}

function symbolLayout(currency: Setting, locale: Setting): { symbol: string; before: boolean } {
  const formatter = currencyFormatter(currency, locale);
  if (typeof formatter.formatToParts === 'function') {
    const parts = formatter.formatToParts(0);
    const at = parts.findIndex((part) => part.type === 'currency');
    return {
      symbol: parts[at]?.value ?? validCurrency(currency),
      before: at < parts.findIndex((part) => part.type === 'integer'),
    };
  }
  // Some engines cannot split a number into parts: the symbol is what surrounds the plain number.
  const number = plainFormatter(locale).format(0);
  const text = formatter.format(0);
  const at = text.indexOf(number);
  return { symbol: at < 0 ? validCurrency(currency) : text.replace(number, '').trim(), before: at > 0 };
}

export function getCurrencySymbol(currency?: Setting, locale?: Setting): string {
  return symbolLayout(currency, locale).symbol;
}

export function getCurrencySymbolPosition(currency?: Setting, locale?: Setting): 'before' | 'after' {
  return symbolLayout(currency, locale).before ? 'before' : 'after';
}

export function getCurrencyDecimalSeparator(locale?: Setting): string {
  const formatter = plainFormatter(locale);
  const separator =
    typeof formatter.formatToParts === 'function'
      ? formatter.formatToParts(0).find((part) => part.type === 'decimal')?.value
      : /[^\d\s]/.exec(formatter.format(0))?.[0];
  return separator ?? '.';
}
