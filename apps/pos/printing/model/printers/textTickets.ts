import { cleanText } from '../documents/printDocument';
import type { PaperWidth } from '../receipt/receiptLayout';
import { CP858_UPPER_HALF, CUT, ESC, GS, INITIALISE, LF, TEXT_COLUMNS } from './escPos';

const CODE_PAGE_858 = [ESC, 0x74, 19];
const FONT_A = [ESC, 0x4d, 0];
const NORMAL_MODE = [ESC, 0x21, 0];
const NORMAL_SIZE = [GS, 0x21, 0];

const MAX_LINES = 500;
const MAX_LINE_LENGTH = 1000;

/** Typographic punctuation becomes what the code page has. */
function plainPunctuation(line: string): string {
  return cleanText(line.normalize('NFC'))
    .replace(/[‘’]/g, "'")
    .replace(/[“”]/g, '"')
    .replace(/[–—−]/g, '-')
    .replace(/…/g, '...')
    .replace(/[\u00a0\u202f]/g, ' ');
}

function characterByte(character: string): number {
  if (character <= '~') return character.charCodeAt(0);
  const index = CP858_UPPER_HALF.indexOf(character);
  if (index < 0) {
    throw new Error(`The printer character profile cannot encode “${character}”. No ticket was sent.`);
  }
  return 0x80 + index;
}

/** A ticket in the printer's own font. It is refused whole rather than printed with a wrong character. */
export function encodeTicket(lines: readonly string[], width: PaperWidth, cut: boolean): number[] {
  const columns = TEXT_COLUMNS[width];
  if (!columns) throw new Error('Unsupported paper width.');
  if (lines.length > MAX_LINES) throw new Error('Ticket has too many lines.');

  const bytes = [...INITIALISE, ...CODE_PAGE_858, ...FONT_A, ...NORMAL_MODE, ...NORMAL_SIZE];
  for (const line of lines.map(plainPunctuation)) {
    if (line.length > MAX_LINE_LENGTH) throw new Error('A ticket line is too long.');
    for (const [column, character] of [...line].entries()) {
      if (column > 0 && column % columns === 0) bytes.push(LF);
      bytes.push(characterByte(character));
    }
    bytes.push(LF);
  }
  return bytes.concat([LF, LF, LF, LF], cut ? CUT : []);
}

/** The least that any ESC/POS printer can print: plain ASCII, no code page and no cut. */
export function testTicket(jobId: string): number[] {
  if (!/^[A-Za-z0-9-]{1,40}$/.test(jobId)) throw new Error('Invalid test job ID');
  const lines = [
    'KORVEL USB PRINT TEST',
    '',
    'ESC/POS connection test',
    `Job: ${jobId}`,
    '',
    '0123456789',
    'ABCDEFGHIJKLMNOPQRSTUVWXYZ',
    '',
    'If you can read this,',
    'basic text printing works.',
    'END OF KORVEL TEST',
  ];
  return INITIALISE.concat([...`${lines.join('\n')}\n${'\n'.repeat(7)}`].map(characterByte));
}
