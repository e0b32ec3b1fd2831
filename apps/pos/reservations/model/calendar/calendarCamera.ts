'worklet';
// Runs on the UI thread. Worklets are not hoisted: callees first.

import { clamp } from '@/lib/clamp';

const MIN_ZOOM = 0.5;
const MAX_ZOOM = 2.5;
const MAX_VERTICAL_ZOOM = 1.2;
/** Shown before the time at which the calendar opens. */
const LEAD_MINUTES = 60;

/** How far the content is moved within the viewport: never positive. */
interface Offset {
  x: number;
  y: number;
}

interface Focus {
  focalX: number;
  focalY: number;
}

export type PinchStart = Offset & Focus & { zoom: number };

export interface CalendarBounds {
  width: number;
  height: number;
  contentWidth: number;
  contentHeight: number;
}

/** Rows never shrink, and grow only a little. */
export function verticalZoomOf(zoom: number): number {
  return clamp(zoom, 1, MAX_VERTICAL_ZOOM);
}

export function zoomedBounds(bounds: CalendarBounds, zoom: number): CalendarBounds {
  return {
    ...bounds,
    contentWidth: bounds.contentWidth * zoom,
    contentHeight: bounds.contentHeight * verticalZoomOf(zoom),
  };
}

export function keptInBounds({ x, y }: Offset, bounds: CalendarBounds): Offset {
  return {
    x: clamp(x, Math.min(0, bounds.width - bounds.contentWidth), 0),
    y: clamp(y, Math.min(0, bounds.height - bounds.contentHeight), 0),
  };
}

/** A new period opens just before its `startMinute`. Otherwise the camera stays, pulled back into bounds. */
export function calendarCamera(
  current: Offset & { period: string },
  target: CalendarBounds & { period: string; startMinute: number; hourWidth: number },
) {
  const opening = { x: (Math.min(0, LEAD_MINUTES - target.startMinute) / 60) * target.hourWidth, y: 0 };
  return {
    period: target.period,
    ...keptInBounds(current.period === target.period ? current : opening, target),
  };
}

/** The content that was between the fingers stays between them. `bounds` are those at zoom 1. */
export function calendarPinch(start: PinchStart, gesture: Focus & { scale: number }, bounds: CalendarBounds) {
  const zoom = clamp(start.zoom * gesture.scale, MIN_ZOOM, MAX_ZOOM);
  const rowGrowth = verticalZoomOf(zoom) / verticalZoomOf(start.zoom);
  const followed = {
    x: gesture.focalX - ((start.focalX - start.x) * zoom) / start.zoom,
    y: gesture.focalY - (start.focalY - start.y) * rowGrowth,
  };
  return { zoom, ...keptInBounds(followed, zoomedBounds(bounds, zoom)) };
}

/** The day at the viewport's left edge. */
export function calendarVisibleDay(x: number, dayWidth: number, days: number): number {
  return clamp(Math.floor(-x / dayWidth), 0, days - 1);
}
