/*
 * Turns the bytes of a write into the steps that a printer would take. At each position the
 * command table is tried first; a match skips its prefix and arguments and may yield a step, and
 * any other byte is text or a line feed. Text is gathered until a line feed turns it into a `line`
 * step.
 */
import { CP858_UPPER_HALF, ESC, GS, LF } from '@/printing/model/printers/escPos';
import { type Bitmap, CAPTION, RASTER } from './rasterBytes';

/** What a printer does with its input, step by step. */
export type PrinterStep =
  | { type: 'line'; text: string }
  | { type: 'dots'; bitmap: Bitmap }
  | { type: 'caption'; text: string }
  | { type: 'feed'; lines: number }
  | { type: 'cut' }
  | { type: 'drawer'; pin: 2 | 5 };

type Command = { prefix: number[]; read(rest: Uint8Array): { length: number; step?: PrinterStep } };

/**
 * Low byte first, with absent bytes as 0: 0x2C, 0x01 gives 44 + 256 = 300.
 */
const wordAt = (bytes: Uint8Array, index: number) => (bytes[index] ?? 0) + 256 * (bytes[index + 1] ?? 0);

/**
 * A command that is skipped with its arguments and leaves no step.
 */
const setting = (length: number, ...prefix: number[]): Command => ({ prefix, read: () => ({ length }) });

function readRaster(rest: Uint8Array) {
  const rowBytes = wordAt(rest, 0);
  // Four bytes of size, then the rows: 48 bytes by 100 rows makes 4804. If only 1000 bytes of dots
  // arrived, the height below becomes 20.
  const length = 4 + rowBytes * wordAt(rest, 2);
  const bits = rest.subarray(4, length);
  // A write that broke off prints the rows that arrived whole.
  const bitmap = { width: rowBytes * 8, height: Math.floor(bits.length / (rowBytes || 1)), bits };
  return { length, step: { type: 'dots', bitmap } satisfies PrinterStep };
}

function readCaption(rest: Uint8Array) {
  const length = 2 + wordAt(rest, 0);
  const text = new TextDecoder().decode(rest.subarray(2, length));
  return { length, step: { type: 'caption', text } satisfies PrinterStep };
}

const COMMANDS: Command[] = [
  setting(0, ESC, 0x40),
  setting(1, ESC, 0x74),
  setting(1, ESC, 0x4d),
  setting(1, ESC, 0x21),
  setting(1, GS, 0x21),
  { prefix: [ESC, 0x64], read: ([lines = 0]) => ({ length: 1, step: { type: 'feed', lines } }) },
  { prefix: [ESC, 0x70], read: ([pin]) => ({ length: 3, step: { type: 'drawer', pin: pin === 1 ? 5 : 2 } }) },
  { prefix: [GS, 0x56, 0x42], read: () => ({ length: 1, step: { type: 'cut' } }) },
  { prefix: RASTER, read: readRaster },
  { prefix: CAPTION, read: readCaption },
];

/** Reads bytes as a printer set to code page 858 would. A control byte that it does not know prints as "�". */
export function decodeEscPos(bytes: Uint8Array): PrinterStep[] {
  const steps: PrinterStep[] = [];
  let line = '';
  for (let at = 0; at < bytes.length; ) {
    // Bytes past the end are undefined and match nothing, so a prefix that was cut short is read
    // as plain bytes.
    const command = COMMANDS.find(({ prefix }) => prefix.every((byte, index) => bytes[at + index] === byte));
    if (command) {
      const { length, step } = command.read(bytes.subarray(at + command.prefix.length));
      if (step) steps.push(step);
      at += command.prefix.length + length;
      continue;
    }
    const byte = bytes[at++] ?? 0;
    if (byte === LF) {
      steps.push({ type: 'line', text: line });
      line = '';
    } else {
      // Below 0x80 the index is negative and finds nothing, so 0x41 falls through to "A".
      line += byte < 0x20 ? '�' : (CP858_UPPER_HALF[byte - 0x80] ?? String.fromCharCode(byte));
    }
  }
  return steps;
}
