/*
 * Checks that spacing and letter case are brought to one form, that text of the wrong shape gives
 * null, and that an address yields its first matching postcode.
 */
import { expect, test } from 'vitest';
import { normalizeUkPostcode, postcodeFromAddress } from './ukPostcode';

test.each([
  [' aa9a 9aa ', 'AA9A 9AA'],
  ['m11ae', 'M1 1AE'],
  ['gir 0aa', 'GIR 0AA'],
  ['M1 1AC', null],
  ['Q1 1AA', null],
  ['AI1 1AA', null],
  ['AA99A9AA', null],
])('normalizeUkPostcode(%j) is %j', (text, postcode) => {
  expect(normalizeUkPostcode(text)).toBe(postcode);
});

// Two spaces between the halves find nothing, as the search pattern allows at most one, and
// `LeedsLS1` has no word boundary before its second L.
test.each([
  ['1 Mill Lane, aa9a9aa, UK', 'AA9A 9AA'],
  ['Unit X1 1AA, Leeds LS1 4AP', 'LS1 4AP'],
  ['Leeds LS1  4AP', ''],
  ['LeedsLS1 4AP', ''],
])('postcodeFromAddress(%j) is %j', (address, postcode) => {
  expect(postcodeFromAddress(address)).toBe(postcode);
});
