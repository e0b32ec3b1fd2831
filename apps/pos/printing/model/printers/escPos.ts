import type { PaperWidth } from '../receipt/receiptLayout';

export const LF = 0x0a;
export const ESC = 0x1b;
export const GS = 0x1d;

export const INITIALISE = [ESC, 0x40];
/** Feeds to the blade and cuts. On a cut ticket these are always the last bytes. */
export const CUT = [GS, 0x56, 0x42, 0x00];

export const feedLines = (lines: number) => [ESC, 0x64, lines];

/** 100 ms on and 500 ms off, on pin 2 or 5 of the drawer connector. */
export const drawerPulse = (pin?: 2 | 5) => [ESC, 0x70, pin === 5 ? 1 : 0, 50, 250];

/** The extra feed goes before the cut, so that it lengthens this ticket and not the next. */
export function withExtraFeed(ticket: number[], lines: number, cut: boolean): number[] {
  if (lines <= 0) return ticket;
  const end = cut ? ticket.length - CUT.length : ticket.length;
  return ticket.slice(0, end).concat(feedLines(lines), ticket.slice(end));
}

/** Code page 858, from byte 0x80 to 0xFF. */
export const CP858_UPPER_HALF = [
  'ÇüéâäàåçêëèïîìÄÅ',
  'ÉæÆôöòûùÿÖÜø£Ø×ƒ',
  'áíóúñÑªº¿®¬½¼¡«»',
  '░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐',
  '└┴┬├─┼ãÃ╚╔╩╦╠═╬¤',
  'ðÐÊËÈ€ÍÎÏ┘┌█▄¦Ì▀',
  'ÓßÔÒõÕµþÞÚÛÙýÝ¯´',
  '\u00ad±‗¾¶§÷¸°¨·¹³²■\u00a0',
].join('');

export const TEXT_COLUMNS: Record<PaperWidth, number> = { 58: 32, 80: 48 };
