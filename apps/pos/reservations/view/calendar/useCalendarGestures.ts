import { useMemo } from 'react';
import { Gesture } from 'react-native-gesture-handler';
import { useSharedValue } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import type { Point } from '@/lib/geometry';
import { addDays } from '@/lib/zonedTime';
import { cancelPress } from '@/platform/touches';
import { twoFingers } from '@/ui/twoFingers';
import { useStableCallback } from '@/ui/useStableCallback';
import {
  type CalendarBounds,
  calendarPinch,
  keptInBounds,
  type PinchStart,
  zoomedBounds,
} from '../../model/calendar/calendarCamera';
import { type HitRow, hitAt, NO_CELL } from '../../model/calendar/calendarHits';
import { LEFT, TOP } from '../../model/calendar/calendarMetrics';
import { clock } from '../../model/reservationTime';
import type { ReservationCalendarProps } from './calendarProps';
import type { LiveCamera } from './useCalendarCamera';
import type { CellMarkers } from './useCellMarkers';

const TAP_SLOP = 10;

interface Scene {
  camera: LiveCamera;
  markers: CellMarkers;
  bounds: CalendarBounds;
  hits: readonly HitRow[];
  creationDisabled: boolean;
}

function focusOf(middle: Point) {
  'worklet';
  return { focalX: middle.x - LEFT, focalY: middle.y - TOP };
}

function useCameraGestures({ camera, markers: { hovered }, bounds }: Scene) {
  const panStart = useSharedValue({ x: 0, y: 0 });
  const pinchStart = useSharedValue<(PinchStart & { spread: number }) | null>(null);
  /** From a second finger's landing until the next touch, the first finger neither pans nor taps. */
  const pinched = useSharedValue(false);

  return useMemo(() => {
    const { x, y, zoom } = camera;

    const pan = Gesture.Pan()
      .maxPointers(1)
      .onStart(() => {
        scheduleOnRN(cancelPress);
        hovered.set(NO_CELL);
        panStart.set({ x: x.get(), y: y.get() });
      })
      .onUpdate(({ translationX, translationY }) => {
        if (pinched.get()) return;
        const dragged = { x: panStart.get().x + translationX, y: panStart.get().y + translationY };
        const next = keptInBounds(dragged, zoomedBounds(bounds, zoom.get()));
        x.set(next.x);
        y.set(next.y);
      });

    const pinch = Gesture.Pinch()
      .onTouchesDown((event) => {
        const fingers = twoFingers(event);
        pinched.set(fingers !== null);
        if (!fingers) return;
        hovered.set(NO_CELL);
        const { middle, spread } = fingers;
        pinchStart.set({ x: x.get(), y: y.get(), zoom: zoom.get(), spread, ...focusOf(middle) });
      })
      .onTouchesMove((event) => {
        const fingers = twoFingers(event);
        const start = pinchStart.get();
        if (!fingers || !start) return;
        const scale = fingers.spread / start.spread;
        const next = calendarPinch(start, { scale, ...focusOf(fingers.middle) }, bounds);
        zoom.set(next.zoom);
        x.set(next.x);
        y.set(next.y);
      })
      .onTouchesUp(() => pinchStart.set(null));

    return { pan, pinch, pinched };
  }, [camera, hovered, bounds, panStart, pinchStart, pinched]);
}

/** Everything is recognised and worked out on the UI thread; only a tap's outcome leaves it. */
export function useCalendarGestures(scene: Scene, props: ReservationCalendarProps) {
  const { camera, markers, hits, creationDisabled } = scene;
  const { pan, pinch, pinched } = useCameraGestures(scene);

  // A browser follows the tap with a click, which would press whatever has just opened under the finger.
  const open = useStableCallback((bookingId: string) => {
    cancelPress();
    props.onOpen(bookingId);
  });
  const create = useStableCallback((hour: number, tableId: string, roomId: string) => {
    cancelPress();
    const date = addDays(props.date, Math.floor(hour / 24));
    props.onCreate(date, clock(hour * 60), tableId, roomId, props.experienceFilter);
  });

  return useMemo(() => {
    const { hovered, selected } = markers;

    function hitUnder(point: Point) {
      'worklet';
      return hitAt(hits, point, { x: camera.x.get(), y: camera.y.get(), zoom: camera.zoom.get() });
    }
    function highlightCell(point: Point) {
      'worklet';
      hovered.set((!creationDisabled && hitUnder(point)?.cell) || NO_CELL);
    }

    const hover = Gesture.Hover()
      .onBegin(highlightCell)
      .onUpdate(highlightCell)
      .onFinalize(() => hovered.set(NO_CELL));

    const tap = Gesture.Tap()
      .maxDistance(TAP_SLOP)
      .onBegin(highlightCell)
      .onEnd((finger, recognised) => {
        if (!recognised || pinched.get()) return;
        selected.set(null);
        const hit = hitUnder(finger);
        if (hit?.bookingId) {
          scheduleOnRN(open, hit.bookingId);
        } else if (hit?.cell && !creationDisabled) {
          selected.set({ tableId: hit.row.id, hour: hit.hour });
          scheduleOnRN(create, hit.hour, hit.row.id, hit.row.roomId);
        }
      })
      .onFinalize(() => hovered.set(NO_CELL));

    return Gesture.Simultaneous(hover, pinch, Gesture.Race(pan, tap));
  }, [camera, markers, hits, creationDisabled, pan, pinch, pinched, open, create]);
}
