import { expect, test } from 'vitest';
import { line, sampleOrder, samplePayment } from '../../testing/sampleOrder';
import { kitchenDocument } from '../documents/orderDocuments';
import { compactReceiptRows } from './compactReceiptRows';
import { defaultReceiptDesign, normalizeReceiptDesign, receiptDesignPresets } from './receiptDesign';
import { printerReceiptHtml, type ReceiptHtmlOptions, receiptHtml, receiptPages } from './receiptHtml';
import type { ReceiptRow } from './receiptRow';

const PNG = 'data:image/png;base64,';
const body = (rows: ReceiptRow[], options?: ReceiptHtmlOptions) =>
  receiptHtml(rows, options).split('<body>')[1]!;

test.each([null, ...receiptDesignPresets])(
  'markup in names and notes adds no element (design %#)',
  (design) => {
    const tagsWith = (text: string) => {
      const order = sampleOrder({ note: text, staffName: text, items: [line(text, 100, { note: text })] });
      return receiptHtml(kitchenDocument(order, samplePayment).rows!, { design }).match(/<[^>]*>/g);
    };
    expect(tagsWith('</style></div><img src=x onerror="alert(1)">$&\u001b@')).toEqual(
      tagsWith('Soup of the day'),
    );
  },
);

test.each<[unknown[], ReceiptHtmlOptions, string]>([
  [[], {}, 'Invalid receipt rows'],
  [Array(502).fill({}), {}, 'Invalid receipt rows'],
  [[null], { variant: 'minimal' }, 'Invalid receipt row'],
  [[{}], { layout: { rowGap: 19 } }, 'Invalid rowGap'],
  [[{ text: 7 }], {}, 'Invalid receipt text'],
  [[{ amounts: ['1', '2'] }], {}, 'Invalid receipt amounts'],
  [[{ qrImage: `${PNG}"><script>`, qrModules: 25 }], {}, 'Invalid QR image'],
  [[{ qrImage: `${PNG}AA`, qrModules: 20 }], {}, 'Invalid QR dimensions'],
  [[{ imageUrl: 'javascript:alert(1)' }], {}, 'Invalid logo URL'],
  [[{ text: 'a', boldPrefix: 'b' }], {}, 'Invalid receipt label'],
  [[{ boxStart: true }, { boxStart: true }], {}, 'Nested receipt boxes'],
  [[{ boxStart: true }], {}, 'Unclosed receipt box'],
])('faulty page %# is refused', (rows, options, message) => {
  expect(() => receiptHtml(rows as ReceiptRow[], options)).toThrow(new Error(message));
});

test.each<[ReceiptRow, ReceiptHtmlOptions, string]>([
  [{ qrImage: `${PNG}AA`, qrModules: 25 }, {}, 'width:561px'],
  [{ qrImage: `${PNG}AA`, qrModules: 25 }, { paperWidth: 58 }, 'width:363px'],
  [{ depth: 3 }, {}, 'margin-left:96px'],
  [{ depth: 3 }, { paperWidth: 58, variant: 'minimal' }, 'margin-left:64px'],
  [{ paymentAmount: true }, { textSize: 'extra-large' }, 'font-size:1.9em'],
  [{ text: 'NOTE Hot' }, {}, '<strong>NOTE</strong> Hot'],
])('%j with %j is drawn with %s', (row, options, html) => {
  expect(body([row], options)).toContain(html);
});

test('the bar beside options starts and ends with each depth and group', () => {
  const html = body([{ depth: 1 }, { depth: 1 }, { depth: 2 }, { depth: 1 }, { depth: 1, groupStart: true }]);
  const ends = [...html.matchAll(/class="row option([^"]*)"/g)].map(([, names]) =>
    names!.replace(/ option-/g, '.'),
  );
  expect(ends).toEqual(['.start', '.end', '.start.end', '.start.end', '.start.end']);
});

test('the compact look folds unpriced choices into their heading', () => {
  const priced = { text: 'Extra cheese', right: '£1.00', depth: 1 };
  const rows = [
    { text: 'Sauce', bold: true, depth: 1 },
    { text: 'Mild', depth: 1 },
    { text: 'Garlic', depth: 1 },
    priced,
  ];
  expect(compactReceiptRows(rows)).toEqual([
    { text: 'Sauce: Mild, Garlic', boldPrefix: 'Sauce:', bold: false, groupStart: true, depth: 1 },
    priced,
  ]);
});

test('a hidden footer begins at its mark, or after the payment method', () => {
  const design = { ...defaultReceiptDesign, hideFooter: true };
  const method = { text: 'Payment method', right: 'Cash' };
  expect(body([method, { text: 'Kept' }, { text: 'Cut', footerStart: true }], { design })).toMatch(
    /Kept(?!.*Cut)/,
  );
  expect(body([method, { text: 'Cut' }], { design })).toMatch(/Cash(?!.*Cut)/);
});

test('a long ticket parts at its rules, and a hidden footer is on none of its pages', () => {
  const dish = [{ text: 'Soup' }, { text: 'Bread' }, { rule: true }];
  const dishes = Array(27).fill(dish).flat();
  const footer = [{ text: 'ID: 7', footerStart: true }, { text: 'Thank you' }];
  expect(receiptPages([...dishes, ...footer], null)).toEqual([dishes.slice(0, 78), [...dish, ...footer]]);
  const design = { ...defaultReceiptDesign, hideFooter: true };
  const last = dishes.slice(0, 78);
  expect(receiptPages([...last, ...footer, ...footer], design)).toEqual([last]);
});

test('a design that stands for a text size prints as that size alone', () => {
  const design = { ...receiptDesignPresets[3]!, legacyTextSize: 'large' as const };
  expect(receiptHtml([{ text: 'a' }], { design })).toBe(receiptHtml([{ text: 'a' }], { textSize: 'large' }));
});

test('a page that is too large loses its largest images, but never its QR code', () => {
  const image = (letter: string, length: number) => PNG + letter.repeat(length);
  const rows = [{ imageUrl: image('A', 600_000) }, { imageUrl: image('B', 900_000) }];
  const html = printerReceiptHtml(rows);
  expect([html.includes(rows[0]!.imageUrl), html.includes(rows[1]!.imageUrl)]).toEqual([true, false]);
  expect(() => printerReceiptHtml([{ qrImage: image('C', 1_500_000), qrModules: 21 }])).toThrow(
    'too large to render',
  );
});

test('designs of earlier versions are filled in, and invalid ones refused', () => {
  expect(JSON.stringify(normalizeReceiptDesign({ name: 'Mine' }))).toBe(JSON.stringify(defaultReceiptDesign));
  expect(normalizeReceiptDesign({ style: 'compact', fontSize: 40 })).toMatchObject({
    headerFontSize: 40,
    noteFontSize: 40,
    itemFontSize: 28,
  });
  for (const design of [
    { fontSize: 24.5 },
    { padding: 15 },
    { headerFontSize: 65 },
    { legacyTextSize: null },
  ]) {
    expect(() => normalizeReceiptDesign(design)).toThrow('Invalid receipt design');
  }
});
