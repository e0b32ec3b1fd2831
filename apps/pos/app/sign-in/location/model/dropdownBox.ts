/*
 * Places a dropdown from two window rectangles and the keyboard's top edge. The answer is relative
 * to the screen view, whose own offset is taken off first.
 */
import type { Point, Size } from '@/lib/geometry';

const GAP = 8;
const MARGIN = 16;
const CRAMPED = 100;
const MAX_HEIGHT = 330;

export type WindowRect = Point & Size;

export interface DropdownBox {
  left: number;
  width: number;
  maxHeight: number;
  /**
   * `dropdownBox` sets one of `top` and `bottom`, never both.
   */
  top?: number;
  bottom?: number;
}

/** Where on the screen the search results go: under the field, or over it when the keyboard leaves no room. */
export function dropdownBox(screen: WindowRect, field: WindowRect, keyboardTop: number | null): DropdownBox {
  // No keyboard counts as infinitely low, so the screen's bottom edge is the limit.
  const visibleBottom = Math.min(screen.y + screen.height, keyboardTop ?? Number.POSITIVE_INFINITY);
  const fieldTop = field.y - screen.y;
  const roomBelow = Math.max(0, visibleBottom - field.y - field.height - MARGIN);
  const roomAbove = Math.max(0, fieldTop - MARGIN);
  const across = { left: field.x - screen.x, width: field.width };
  // Being cramped below isn't enough: the space above must also be larger, or the list stays under
  // the field.
  return roomBelow < CRAMPED && roomAbove > roomBelow
    ? { ...across, bottom: screen.height - fieldTop + GAP, maxHeight: Math.min(MAX_HEIGHT, roomAbove) }
    : { ...across, top: fieldTop + field.height + GAP, maxHeight: Math.min(MAX_HEIGHT, roomBelow) };
}
