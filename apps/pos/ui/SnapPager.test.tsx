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

it('reports a swipe once, follows an adopted one without a scroll, and scrolls back from a refused one', async () => {
  const wait = fakeFrames();
  const reported: number[] = [];
  const { container } = renderUi(<Carousel reported={reported} />);
  const list = container.firstElementChild!.firstElementChild as HTMLElement;
  const scrolledFrom: number[] = [];
  Object.defineProperties(list, {
    scrollWidth: { value: 3 * PAGE },
    clientWidth: { value: PAGE },
    scroll: {
      value({ left = 0, behavior }: ScrollToOptions) {
        if (behavior === 'smooth' && left !== list.scrollLeft) scrolledFrom.push(list.scrollLeft);
        list.scrollLeft = left;
      },
    },
  });

  async function swipeOn() {
    fireEvent.wheel(list, { deltaX: 100 });
    await wait(700);
    return { reported, scrolledFrom, offset: list.scrollLeft };
  }
  expect(await swipeOn()).toEqual({ reported: [2], scrolledFrom: [], offset: PAGE });
  expect(await swipeOn()).toEqual({ reported: [2, 3], scrolledFrom: [2 * PAGE], offset: PAGE });
});
