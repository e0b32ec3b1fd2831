// @vitest-environment jsdom
import { fireEvent } from '@testing-library/react';
import { useState } from 'react';
import { expect, it } from 'vitest';
import { SnapPager } from './SnapPager';
import { fakeFrames } from './testing/frames';
import { renderUi } from './testing/renderUi';

const PAGE = 300;

/** Shows each page between its neighbours, under a key of its own, so its list shifts with every switch. It refuses page 3. */
function Carousel({ reported }: { reported: number[] }) {
  const [current, setCurrent] = useState(1);
  const pages = [current - 1, current, current + 1];
  async function switchTo(index: number) {
    const page = pages[index]!;
    reported.push(page);
    if (page !== 3) setCurrent(page);
  }
  return (
    <SnapPager
      horizontal
      data={pages}
      keyOf={(page) => (page === current ? 'current' : String(page))}
      renderPage={() => null}
      pageSize={PAGE}
      index={1}
      onSettle={switchTo}
    />
  );
}

/** The list as laid out, which jsdom does not do. `onGlide` hears from where it scrolls by itself. */
function laidOut(container: HTMLElement, onGlide: (from: number) => void = () => {}) {
  const list = container.firstElementChild!.firstElementChild as HTMLElement;
  Object.defineProperties(list, {
    scrollWidth: { value: 3 * PAGE },
    clientWidth: { value: PAGE },
    scroll: {
      value({ left = 0, behavior }: ScrollToOptions) {
        if (behavior === 'smooth' && left !== list.scrollLeft) onGlide(list.scrollLeft);
        list.scrollLeft = left;
      },
    },
  });
  return list;
}

it('reports a swipe once, follows an adopted one without a scroll, and scrolls back from a refused one', async () => {
  const wait = fakeFrames();
  const reported: number[] = [];
  const { container } = renderUi(<Carousel reported={reported} />);
  const scrolledFrom: number[] = [];
  const list = laidOut(container, (from) => scrolledFrom.push(from));

  async function swipeOn() {
    fireEvent.wheel(list, { deltaX: 100 });
    await wait(700);
    return { reported, scrolledFrom, offset: list.scrollLeft };
  }
  expect(await swipeOn()).toEqual({ reported: [2], scrolledFrom: [], offset: PAGE });
  expect(await swipeOn()).toEqual({ reported: [2, 3], scrolledFrom: [2 * PAGE], offset: PAGE });
});

it('goes back to its page, and on to the next one that its owner shows, after a drag whose end is never reported', async () => {
  const wait = fakeFrames();
  const settled: number[] = [];
  const pager = (index: number) => (
    <SnapPager
      horizontal
      data={[1, 2, 3]}
      keyOf={String}
      renderPage={() => null}
      pageSize={PAGE}
      index={index}
      onSettle={(at) => settled.push(at)}
    />
  );
  const { container, rerender } = renderUi(pager(1));
  const list = laidOut(container);
  list.scrollLeft = PAGE;
  const touch = (type: string, clientX: number) => {
    const finger = { pointerId: 1, isPrimary: true, button: 0, clientX, clientY: 0 };
    fireEvent(list, Object.assign(new Event(type, { bubbles: true }), finger));
  };
  touch('pointerdown', 250);
  touch('pointermove', 240);
  touch('pointermove', 210);
  expect(list.scrollLeft).toBe(PAGE + 40);

  // Another order is opened before anybody has noticed.
  rerender(pager(0));
  await wait(2_500);
  expect([list.scrollLeft, settled]).toEqual([0, [0]]);
  rerender(pager(2));
  expect(list.scrollLeft).toBe(2 * PAGE);
});
