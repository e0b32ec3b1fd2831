import { expect, it } from 'vitest';
import { glassBorderColors, pointsForAngle, splitColor } from './glassGeometry';

it.each([
  [45, 100, 100, false, [0, 1, 1, 0]],
  [45, 100, 100, true, [0.146447, 0.853553, 0.853553, 0.146447]],
  [45, 200, 100, false, [0.25, 1, 0.75, 0]],
  [-90, 0, 0, false, [0.5, 0, 0.5, 1]],
  [-5.83, 300, 40, false, [0, 0.117105, 1, 0.882895]],
])(
  'runs a gradient at %d° through a box of %d by %d (ellipse: %s)',
  (angle, width, height, ellipse, ends) => {
    const { start, end } = pointsForAngle(angle, width, height, ellipse);
    expect([start.x, start.y, end.x, end.y]).toEqual(ends.map((value) => expect.closeTo(value, 5)));
  },
);

it('keeps a faint rim between the highlights in dark mode only', () => {
  const opacities = (light: boolean, effect: number) =>
    glassBorderColors('#FFFFFF', light, effect).map((color) => splitColor(color).opacity);
  expect(opacities(false, 0.4)).toEqual([0.4, 0.1, 0.1, 0.4]);
  expect(opacities(true, 3)).toEqual([1, 0, 0, 1]);
});
