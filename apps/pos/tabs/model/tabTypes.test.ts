import { expect, test } from 'vitest';
import { normalizeDeliveryDetails } from './tabTypes';

const valid = { name: 'Ada', phone: '+447700900123', address: '1 Mill Lane' };

test('delivery details are trimmed, keep a free delivery and lose unknown fields', () => {
  const typed = { ...valid, name: ' Ada ', deliveryFeeMinor: 0, lastOrder: 'x' };
  expect(normalizeDeliveryDetails(typed)).toStrictEqual({ ...valid, instructions: '', deliveryFeeMinor: 0 });
});

test('missing and overlong details are refused', () => {
  expect(() => normalizeDeliveryDetails({ ...valid, name: '  ' })).toThrow('Enter the customer name');
  expect(() => normalizeDeliveryDetails({ ...valid, name: 'a'.repeat(201) })).toThrow('too long');
  expect(normalizeDeliveryDetails({ ...valid, name: 'a'.repeat(200) }).name).toHaveLength(200);
});
