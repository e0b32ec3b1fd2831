import iconv from 'iconv-lite';
import { expect, test } from 'vitest';
import { encodeTicket } from './textTickets';

const SET_UP_LENGTH = 14;
const printed = (...lines: string[]) => encodeTicket(lines, 58, false).slice(SET_UP_LENGTH, -4);
const ascii = (text: string) => [...Buffer.from(text)];

test('every character of code page 858 has the byte that an independent codec gives it', () => {
  // 0xFF is the non-breaking space, which prints as a blank.
  for (let byte = 0x20; byte < 0xff; byte++) {
    const character = iconv.decode(Buffer.from([byte]), 'cp858');
    if (byte !== 0x7f) expect(printed(character), character).toEqual([byte, 0x0a]);
  }
});

test.each(['😀', 'ı', 'Ł'])('%s refuses the whole ticket', (character) => {
  expect(() => printed('Soup', `a${character}`)).toThrow(`cannot encode “${character}”. No ticket was sent.`);
});

test.each([
  ['a'.repeat(32), `${'a'.repeat(32)}\n`],
  ['a'.repeat(33), `${'a'.repeat(32)}\na\n`],
  ['“It’s”\u00a0–…', `"It's" -...\n`],
  ['\u001bp\u0000\u001dVB\n\u009b', ' p  VB  \n'],
])('%j prints as %j', (line, text) => {
  expect(printed(line)).toEqual(ascii(text));
});

test('overlong tickets are refused', () => {
  expect(() => printed(...Array(501).fill(''))).toThrow('too many lines');
  expect(() => printed('…'.repeat(400))).toThrow('too long');
});
