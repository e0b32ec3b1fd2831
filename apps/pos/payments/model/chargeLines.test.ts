import { expect, it } from 'vitest';
import { line, modifier } from '@/printing/testing/sampleOrder';
import { chargeLineOfDraft, chargeLineOfSnapshot } from './chargeLines';

it('prices the options of a line by its quantity, and shows what a discount took off', () => {
  const burgers = line('Burger', 2700, {
    quantity: 3,
    unitPriceMinor: 1000,
    modifiers: [modifier('Extras', 'Bacon', { unitPriceMinor: 100, quantity: 2 })],
    note: 'Well done',
    discount: { mode: 'amount', value: 300, amountMinor: 300, excludeModifiers: false },
  });
  expect(chargeLineOfDraft(burgers, 'GBP')).toMatchObject({
    title: '3x Burger',
    amount: '£27.00',
    fullAmount: '£30.00',
    details: [{ amount: '£6.00' }, { text: 'Note: Well done' }, { text: 'Discount', amount: '−£3.00' }],
  });
});

it('lists an online order by the rows of its customer copy', () => {
  const customerDetailRows = [
    { text: 'Large', right: '£1.00' },
    { text: 'No ice', depth: 3 },
  ];
  const item = {
    title: 'Cola',
    quantity: 1,
    total: 400,
    expedited: false,
    details: ['Unused'],
    customerDetailRows,
  };
  expect(chargeLineOfSnapshot(item, 'GBP').details).toEqual([
    { text: 'Large', level: 0, amount: '£1.00' },
    { text: 'No ice', level: 2 },
  ]);
});
