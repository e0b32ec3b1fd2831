// @vitest-environment jsdom
import { fireEvent, screen } from '@testing-library/react';
import type { ComponentProps } from 'react';
import { expect, it, vi } from 'vitest';
import { fakeFrames } from '../testing/frames';
import { rendersDuring } from '../testing/renderCounter';
import { renderUi } from '../testing/renderUi';
import { PosSideDrawer } from './PosSideDrawer';

/**
 * Partial, since `openDrawer` fills in the title and the callbacks.
 */
type Props = Partial<ComponentProps<typeof PosSideDrawer>>;

/**
 * Mounts a drawer under fake frames, which must be in place before the first render starts the
 * entrance. It returns the callback spies with ways to drive the drawer and read its position.
 */
function openDrawer(initial: Props = {}) {
  const wait = fakeFrames();
  const calls = { onBack: vi.fn(), onDismissStart: vi.fn() };
  const drawer = (props: Props) => <PosSideDrawer title="Table 4" {...calls} {...props} />;
  const { rerender, unmount } = renderUi(drawer(initial));
  const back = screen.getByRole('button', { name: 'Back' });
  return {
    ...calls,
    wait,
    unmount,
    // Replaces the props rather than merging them: whatever the first render had and this call
    // leaves out is gone.
    update: (props: Props) => rerender(drawer(props)),
    pressBack: () => fireEvent.click(back),
    // From the button up through the header row to the sliding frame. The header's fragment adds
    // no element, so a new wrapper in either place would break this path.
    shift: () => back.parentElement!.parentElement!.style.transform,
  };
}

it('slides in and out without rendering, and reports one close however often it is asked', async () => {
  const drawer = openDrawer();
  expect(drawer.shift()).toBe('translateX(350px)');
  // 600 ms outlasts the entrance of 520. An empty record means that the shared value moved the
  // panel without a React render.
  expect(await rendersDuring(() => drawer.wait(600))).toEqual({});
  expect(drawer.shift()).toBe('translateX(0px)');

  drawer.pressBack();
  await drawer.wait(200);
  // The second press falls 200 ms into an exit of 360, while the first close is still in progress,
  // and must neither restart it nor add a report.
  drawer.pressBack();
  expect(drawer.onBack).not.toHaveBeenCalled();
  expect(await rendersDuring(() => drawer.wait(600))).toEqual({});
  expect(drawer.onDismissStart).toHaveBeenCalledOnce();
  expect(drawer.onBack).toHaveBeenCalledOnce();
});

// In the first case `closeRequested` stays true, so a new `openRequest` has to win over it.
it.each<[string, Props]>([
  ['a new open request', { openRequest: 2, closeRequested: true }],
  ['a withdrawn close request', { closeRequested: false }],
])('comes back from its exit on %s', async (_, reopened) => {
  const drawer = openDrawer({ animateEntrance: false, closeRequested: true });
  await drawer.wait(200);
  expect(drawer.shift()).not.toBe('translateX(0px)');
  drawer.update(reopened);
  // Long enough for the new entrance of 520 ms and for the 160 ms left of the old exit, whose end
  // would have called `onBack` by now had it still counted.
  await drawer.wait(700);
  expect(drawer.shift()).toBe('translateX(0px)');
  expect(drawer.onBack).not.toHaveBeenCalled();
});

// Removal comes 100 ms into the exit, and the wait then runs past the time when it would have
// ended.
it('reports nothing once removed', async () => {
  const drawer = openDrawer({ animateEntrance: false, closeRequested: true });
  await drawer.wait(100);
  drawer.unmount();
  await drawer.wait(600);
  expect(drawer.onBack).not.toHaveBeenCalled();
});

// No frames are awaited: `onBack` has to come within the press itself.
it('closes at once when not animated', () => {
  const drawer = openDrawer({ animated: false });
  drawer.pressBack();
  expect(drawer.onBack).toHaveBeenCalledOnce();
});
