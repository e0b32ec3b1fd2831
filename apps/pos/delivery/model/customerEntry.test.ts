/*
 * Pins the rules that turn a caller or a typed number into customer details, and those for editing
 * a postcode on the keypad. The path runs from a raw entry through lookupNumber to mergeCustomer,
 * which callerDetails reuses for a ringing call. The merge cases set what the tab holds against
 * what is remembered of the customer, since the two can disagree on address, fee and status.
 */
import { expect, it } from 'vitest';
import { callerDetails, customerLine, displayNumber } from './caller';
import { lookupNumber, mergeCustomer } from './customerDetails';
import { withPostcodeKey } from './postcodeEntry';

it.each([
  ['+44 (7700) 900-456', '+447700900456'],
  ['+44 07700 900456', '+447700900456'],
  ['+44 44 7700 900456', '+447700900456'],
  ['+39 39 312 345 6789', '+393123456789'],
  ['+39 391 234 5678', '+393912345678'],
  ['+44 7700 9004567', '+4477009004567'],
  ['+4477009', null],
  ['+07700900456', null],
  ['447700900456', null],
])('looks up %s as %s', (entry, number) => expect(lookupNumber(entry)).toBe(number));

// The columns are text, selection start and end, key, then the expected text and cursor. A cursor
// past the end is clamped, so 5-5 in an empty entry inserts at 0. The last row would make thirteen
// characters, so the result is null and both expectations are undefined.
it.each([
  ['N19', 1, 3, 'W', 'NW', 2],
  ['N19', 2, 2, 'space', 'N1 9', 3],
  ['N19', 2, 2, 'delete', 'N9', 1],
  ['N19', 0, 0, 'delete', 'N19', 0],
  ['', 5, 5, 'E', 'E', 1],
  ['123456789012', 0, 0, 'A', undefined, undefined],
])('edits "%s" at %i-%i with %s', (text, start, end, key, edited, cursor) => {
  const entry = withPostcodeKey({ text, cursor: { start, end } }, key);
  expect([entry?.text, entry?.cursor.end]).toEqual([edited, cursor]);
});

it('never pairs an address with the fee of another', () => {
  const phone = '+447700900456';
  const customer = { name: 'Tom', address: 'Old Street', instructions: 'Ring', deliveryFeeMinor: 250 };
  const held = { name: '', phone, address: 'New Street', instructions: '' };
  // The held address has no fee, so the fee comes out undefined and not as the remembered 250.
  // toEqual treats an undefined property as missing.
  expect(mergeCustomer(phone, customer, held)).toEqual({
    ...held,
    name: 'Tom',
    instructions: 'Ring',
    customerStatus: 'returning',
  });
  // With no held address, address and fee both come from the customer: 250, not the held 900.
  expect(mergeCustomer(phone, customer, { ...held, address: '', deliveryFeeMinor: 900 })).toMatchObject(
    customer,
  );
  // The held details belong to another number, so nothing of them is carried over.
  expect(mergeCustomer('+447700900999', null, held)).toMatchObject({ address: '', customerStatus: 'new' });
});

it('keeps a first order a new customer’s, though that order has made them known', () => {
  const held = { name: 'Tom', phone: '+447700900456', address: '', instructions: '' };
  const known = { ...held, customerStatus: 'returning' } as const;
  expect(mergeCustomer(held.phone, known, { ...held, customerStatus: 'new' }).customerStatus).toBe('new');
});

it('takes a caller as if staff had looked the number up, and leaves that to them where it has failed', () => {
  const call = { action: 'pickup', phone: '+447700900456' } as const;
  expect(callerDetails({ ...call, customer: null })).toMatchObject({ customerStatus: 'new' });
  expect(callerDetails({ ...call, customer: undefined })).toBeUndefined();
});

it('words a caller', () => {
  // The first character must be "+" or a digit, which also rules out a number that opens with a
  // bracket.
  expect(['+44 7700 900456', 'PRIVATE', '(0)20'].map(displayNumber)).toEqual(['+44 7700 900456', '', '']);
  expect(customerLine({ name: 'Tom', address: ' 1 Row, Angel, London', instructions: '' })).toBe(
    'Tom · 1 Row\nAngel, London',
  );
  expect(customerLine({ name: '', address: '', instructions: '' })).toBe('Customer found');
});
