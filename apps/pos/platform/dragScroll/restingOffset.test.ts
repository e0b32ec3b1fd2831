import { expect, it } from 'vitest';
import { restingOffset, type Snapping } from './restingOffset';

const pages: Snapping = { snapToInterval: 300, disableIntervalMomentum: true };
const columns: Snapping = { snapToInterval: 300, decelerationRate: 'fast' };

it.each<[string, number, number, Snapping, number]>([
  ['a slow short drag falls back', 340, 0.1, pages, 300],
  ['a slow drag past the middle goes on', 460, 0, pages, 600],
  ['a flick turns one page however hard', 340, 9, pages, 600],
  ['a flick back undoes a long drag', 560, -0.5, pages, 300],
  ['a free fling passes several', 40, 4, columns, 600],
  ['the last page may be short', 950, 1, pages, 1000],
  ['uneven snap points', 100, 0, { snapToOffsets: [0, 130, 700] }, 130],
  ['a plain list coasts', 100, 1, {}, 450],
  ['and stops at its start', 100, -1, {}, 0],
])('%s', (_, offset, velocity, snapping, rest) => {
  expect(restingOffset(offset, velocity, 1000, snapping)).toBe(rest);
});
