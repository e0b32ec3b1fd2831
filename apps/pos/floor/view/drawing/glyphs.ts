import type { CanvasTool } from '../../model/canvas/canvasScene';

/** Filled path text around the origin, within a circle of radius 16. */
export const canvasToolIcon: Record<Exclude<CanvasTool, 'locked'>, string> = {
  move: 'M0 -10 L4 -6 H1 V-1 H6 V-4 L10 0 L6 4 V1 H1 V6 H4 L0 10 L-4 6 H-1 V1 H-6 V4 L-10 0 L-6 -4 V-1 H-1 V-6 H-4 Z',
  resize: 'M7 -7 V0 L4.2 -2.8 L-2.8 4.2 L0 7 H-7 V0 L-4.2 2.8 L2.8 -4.2 L0 -7 Z',
  rotate: 'M8 -8 V-1.5 H1.5 L4.2 -4.2 A6 6 0 1 0 5.2 3 L6.9 4 A8 8 0 1 1 5.7 -5.7 Z',
};

export const QR_GLYPH_SIZE = 256;

const square = (x: number, y: number, side: number) => `M${x} ${y} h${side} v${side} h${-side} Z`;
// The inner square runs the other way round, which makes it a hole.
const finder = (x: number, y: number) => `${square(x, y, 80)} M${x + 18} ${y + 18} v44 h44 v-44 Z`;

export const qrCodePath = [
  finder(40, 40),
  finder(136, 40),
  finder(40, 136),
  square(136, 136, 28),
  square(188, 136, 28),
  square(162, 162, 28),
  square(136, 188, 28),
  square(188, 188, 28),
].join(' ');
