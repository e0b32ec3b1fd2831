import { expect, it, vi } from 'vitest';
import { createOutsideTap, type Panel } from './outsideTap';

const panelAt = (x: number, width = 100): Panel => ({
  measureInWindow: (answer) => answer(x, 0, width, 100),
});
const at = (pageX: number) => ({ pageX, pageY: 50 });

it.each([
  ['a tap outside both panels', [panelAt(100), panelAt(300)], [250, 255], true],
  ['a tap inside the second panel', [panelAt(100), panelAt(300)], [350, 350], false],
  ['a tap that ends on a panel’s edge', [panelAt(100)], [95, 100], false],
  ['a drag', [panelAt(100)], [10, 19], false],
  ['a drag that came back', [panelAt(100)], [10, 30, 10], false],
  ['a tap with no panel', [], [10, 10], false],
  ['a tap beside a panel of no size', [panelAt(100, 0)], [10, 10], false],
])('%s', async (_, panels, path, closes) => {
  const close = vi.fn();
  const tap = createOutsideTap(new Set(panels), close);
  tap.start(at(path[0]!));
  for (const x of path.slice(1, -1)) tap.move(at(x));
  await tap.end(at(path.at(-1)!));
  expect(close).toHaveBeenCalledTimes(closes ? 1 : 0);
});

it('ignores a tap when a panel appears before the measurements are in', async () => {
  const close = vi.fn();
  const panels = new Set([panelAt(100)]);
  const tap = createOutsideTap(panels, close);
  tap.start(at(10));
  const ended = tap.end(at(10));
  panels.add(panelAt(300));
  await ended;
  expect(close).not.toHaveBeenCalled();
});
