/*
 * Decides which cards are worth mounting: a region snapped to a coarse grid around the viewport,
 * and the cards of a row that reach into it.
 */
import type { Edges, Point } from '@/lib/geometry';
import { type CalendarBounds, verticalZoomOf } from './calendarCamera';
import type { CalendarRow, PlacedBooking } from './calendarLayout';
import { CALENDAR_HOUR, CALENDAR_ROW } from './calendarMetrics';

const STRIDE_ACROSS = 6 * CALENDAR_HOUR;
const STRIDE_DOWN = 4 * CALENDAR_ROW;

export const NOWHERE: Edges = { left: 0, top: 0, right: 0, bottom: 0 };

/** The content in view and at least one stride around it. It changes only once in each stride of a pan. */
export function regionToMount(camera: Point & { zoom: number }, { width, height }: CalendarBounds): Edges {
  'worklet';
  // Strides are fixed in content points, so they are scaled to the screen before the camera is
  // divided by them. At zoom 1 with x at -1500 and a width of 1000, the column is 2 and the region
  // runs from 660 to 3960.
  const across = STRIDE_ACROSS * camera.zoom;
  const down = STRIDE_DOWN * verticalZoomOf(camera.zoom);
  const column = Math.floor(-camera.x / across);
  const row = Math.floor(-camera.y / down);
  return {
    left: (column - 1) * STRIDE_ACROSS,
    top: (row - 1) * STRIDE_DOWN,
    right: (column + Math.ceil(width / across) + 2) * STRIDE_ACROSS,
    bottom: (row + Math.ceil(height / down) + 2) * STRIDE_DOWN,
  };
}

export function cardsWithin({ top, height, placed }: CalendarRow, region: Edges): PlacedBooking[] {
  if (top >= region.bottom || top + height <= region.top) return [];
  return placed.filter(({ left, width }) => left < region.right && left + width > region.left);
}
