/*
 * Counts the path unions made while a shape is drawn, since each outline that is worked out takes
 * one and a cached picture takes none.
 */
import { Skia } from '@shopify/react-native-skia';
import { expect, it, vi } from 'vitest';
import { squareOf } from '../../testing/floorFixtures';
import { drawShape } from './drawShape';
import { floorPalettes } from './floorPalette';
import { record } from './painting';

it('works out an outline once for every canvas, and again when the shape or its colours change', () => {
  const outline = vi.spyOn(Skia.Path, 'MakeFromOp');
  const wall = squareOf(100, 100, 400);
  const outlinesFor = (shape = wall, palette = floorPalettes.light) => {
    outline.mockClear();
    record((canvas) => drawShape(canvas, shape, palette));
    return outline.mock.calls.length;
  };
  // The copy is another object with equal fields, so it finds the same picture: the cache goes by
  // content.
  expect([outlinesFor(), outlinesFor({ ...wall })]).toEqual([1, 0]);
  expect([outlinesFor({ ...wall, thickness: 50 }), outlinesFor(wall, floorPalettes.dark)]).toEqual([1, 1]);
});
