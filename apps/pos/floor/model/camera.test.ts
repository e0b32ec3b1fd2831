import { expect, it } from 'vitest';
import { followFingers, HOME_CAMERA, zoomBy } from '@/lib/camera';
import { roomOf, squareOf, tableOf } from '../testing/floorFixtures';
import { fitRoom, readCamera, withCamera } from './roomCamera';

const view = { width: 1000, height: 800 };
const first = tableOf('T1', { x: 1000, y: 1000 });

it('writes a camera into a room and reads it back', () => {
  const room = withCamera(roomOf(), { x: 100, y: 50, zoom: 2 });
  expect(room).toMatchObject({ viewport_x: 2100, viewport_y: 2050, viewport_scale: 2 });
  expect(readCamera(room)).toEqual({ x: 100, y: 50, zoom: 2 });
});

it.each([
  ['fits an empty room', fitRoom(roomOf(), view), [40, 40, 1]],
  ['fits one table up to the zoom limit', fitRoom(roomOf([first]), view), [-2500, -2600, 3]],
  [
    'fits two tables',
    fitRoom(roomOf([first, tableOf('T2', { x: 3000, y: 2000 })]), view),
    [-333.333, -225, 0.417],
  ],
  [
    'fits a wall with its thickness',
    fitRoom(roomOf([], [squareOf(100, 100, 600, { thickness: 60 })]), view),
    [100, 0, 1],
  ],
  ['zooms about the centre', zoomBy(HOME_CAMERA, 0.1, view), [-50, -40, 1.1]],
  ['stays put at the least zoom', zoomBy({ x: 7, y: 9, zoom: 0.15 }, -0.1, view), [7, 9, 0.15]],
  ['strays only so far', followFingers({ x: 9000, y: 0 }, { x: 0, y: 10 }, 5), [-14_000, 10, 3]],
])('%s', (_, { x, y, zoom }, expected) => {
  expect([x, y, zoom]).toEqual(expected.map((value) => expect.closeTo(value)));
});
