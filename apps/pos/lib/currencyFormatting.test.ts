import { expect, it } from 'vitest';
import {
  formatMinorCurrency,
  getCurrencyDecimalSeparator,
  getCurrencySymbol,
  getCurrencySymbolPosition,
} from './currencyFormatting';

it.each([
  [123456789, undefined, undefined, '£1,234,567.89'],
  [-150, null, null, '-£1.50'],
  [-0, 'GBP', 'en-GB', '£0.00'],
  [1000, 'USD', 'en-GB', '$10.00'],
  [1000, 'JPY', 'en-GB', '¥10.00'],
  [1000, 'eur', 'not a locale', '£10.00'],
])('formats %d in %s for %s as %s', (amount, currency, locale, text) => {
  expect(formatMinorCurrency(amount, currency, locale)).toBe(text);
});

it.each([
  ['GBP', 'en-GB', ['£', 'before', '.']],
  ['EUR', 'de-DE', ['€', 'after', ',']],
])('lays out a typed amount in %s for %s', (currency, locale, layout) => {
  expect([
    getCurrencySymbol(currency, locale),
    getCurrencySymbolPosition(currency, locale),
    getCurrencyDecimalSeparator(locale),
  ]).toEqual(layout);
});
