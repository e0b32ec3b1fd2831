/*
 * Checks the dropdown's placement for one field, with the keyboard down and then up.
 */
import { expect, it } from 'vitest';
import { dropdownBox } from './dropdownBox';

it('opens the results upwards when the keyboard leaves too little room below', () => {
  const screen = { x: 0, y: 20, width: 1280, height: 780 };
  const field = { x: 425, y: 400, width: 430, height: 45 };
  expect(dropdownBox(screen, field, null)).toEqual({ left: 425, width: 430, top: 433, maxHeight: 330 });
  // Below the field 540 - 400 - 45 - 16 leaves 79, under 100, and above it 380 - 16 leaves 364. It
  // opens upwards, 780 - 380 + 8 = 408 from the bottom.
  expect(dropdownBox(screen, field, 540)).toEqual({ left: 425, width: 430, bottom: 408, maxHeight: 330 });
});
