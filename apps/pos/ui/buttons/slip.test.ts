/*
 * Checks which second presses count as a finger's bounce. Each case first presses Refund at x 100,
 * then presses again with one thing changed: the control, its name, the delay, the distance or the
 * click count. Since `isSlip` remembers the last press between calls, the cases share that memory
 * and must be kept apart in time.
 */
import { expect, it } from 'vitest';
import { isSlip } from './slip';

/**
 * Two empty objects are enough, because controls are compared by identity.
 */
const [refund, confirm] = [{}, {}];
let start = 0;

interface Second {
  after: number;
  x?: number;
  detail?: number;
}

it.each<[string, object, string, Second, boolean]>([
  ['another control that has come up', confirm, 'Confirm', { after: 120 }, true],
  ['the same control under a new name', refund, 'Done', { after: 120 }, true],
  ['the same control', refund, 'Refund', { after: 120 }, false],
  ['a control beside it', confirm, 'Confirm', { after: 120, x: 130 }, false],
  ['another control after a moment', confirm, 'Confirm', { after: 210 }, false],
  ["another control, by a screen reader's press", confirm, 'Confirm', { after: 1, detail: 0 }, false],
])('a second press on %s', (_, control, name, { after, x = 104, detail = 1 }, slips) => {
  // Ten seconds separate the cases. Without the gap, the first press here could itself be taken
  // for a bounce of the case before.
  start += 10_000;
  const press = (pageX: number, at: number) => ({
    nativeEvent: { pageX, pageY: 100, detail, timeStamp: start + at },
  });
  // This press is let through and becomes the one that the second is measured against: 4 away by
  // default, within the reach of 24, while an x of 130 is 30 away and outside it.
  expect(isSlip(press(100, 0), refund, 'Refund')).toBe(false);
  expect(isSlip(press(x, after), control, name)).toBe(slips);
});
