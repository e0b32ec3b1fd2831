// @vitest-environment jsdom
import { act, screen } from '@testing-library/react';
import { type ReactNode, useContext } from 'react';
import { createPortal } from 'react-dom';
import { TextInput, View } from 'react-native';
import { expect, it, vi } from 'vitest';
import { fakeFrames } from '@/ui/testing/frames';
import { renderUi } from '@/ui/testing/renderUi';
import { KeyboardLift } from './KeyboardLift';
import { keepFormInSight, LiftContext } from './liftContext';

// In a window 800 high, this keyboard leaves the upper 460 on view.
vi.mock('./keyboardHeight', () => ({ useKeyboardHeight: () => 340 }));

/**
 * Prints the lift that the nearest KeyboardLift hands down, so that a test can read it for each
 * window by name.
 */
function Lift({ of }: { of: string }) {
  return <output aria-label={of}>{useContext(LiftContext)}</output>;
}

function Window({ name, children }: { name: string; children: ReactNode }) {
  return (
    <KeyboardLift>
      <Lift of={name} />
      {children}
    </KeyboardLift>
  );
}

const liftOf = (name: string) => Number(screen.getByLabelText(name).textContent);

/** Focuses the field, which is 40 high, in a window that is 800 high. Its form, if any, ends at the given height. */
async function focusAt(place: () => number, formEnd = 0) {
  const advance = fakeFrames();
  const field = screen.getByRole('textbox');
  const form = screen.queryByRole('form');
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockImplementation(function (this: HTMLElement) {
    if (this === form) return new DOMRect(0, 0, 300, formEnd);
    return this === field ? new DOMRect(0, place(), 300, 40) : new DOMRect(0, 0, 1280, 800);
  });
  // The rectangles have to be in place before the focus, as jsdom does no layout. A call to place
  // answers each measurement of the field, so a test can move the field later.
  act(() => field.focus());
  await advance(50);
  return { field, advance };
}

// The field needs 16 of air below it: at 600 it ends at 640, and 640 + 16 − 460 = 196. At 404 the
// same sum is exactly 0, and at 760 it is 356, held to the keyboard's 340.
it.each([
  ['clear of the keyboard', 404, 0],
  ['under it', 600, 196],
  ['at the very bottom', 760, 340],
])('lifts a field that is %s as far as it needs, until it loses the focus', async (_, top, lift) => {
  renderUi(
    <Window name="screen">
      <TextInput />
    </Window>,
  );
  const { field } = await focusAt(() => top);
  expect(liftOf('screen')).toBe(lift);
  act(() => field.blur());
  expect(liftOf('screen')).toBe(0);
});

// Here the form's end counts: 600 + 16 − 460 = 156. For one that ends at 780 the sum would be 336,
// but the lift stops at 184, where the field's top, at 200, is 16 from the window's edge.
it.each([
  ['clear of it', 400, 0],
  ['covered', 600, 156],
  ['taller than the room', 780, 184],
])(
  'lifts the form around it too, when that is %s, while the field stays on view',
  async (_, formEnd, lift) => {
    renderUi(
      <Window name="screen">
        <View role="form" onFocus={keepFormInSight}>
          <TextInput />
        </View>
      </Window>,
    );
    await focusAt(() => 200, formEnd);
    expect(liftOf('screen')).toBe(lift);
  },
);

it('lifts only the modal that holds the field, and no longer once its panel has made room', async () => {
  const modal = (
    <Window name="modal">
      <TextInput />
    </Window>
  );
  // The portal moves the modal out of the screen's DOM but not out of its React tree, so the
  // field's focus event bubbles to the outer KeyboardLift too, which must ignore it.
  renderUi(<Window name="screen">{createPortal(modal, document.body)}</Window>);
  let top = 600;
  const { advance } = await focusAt(() => top);
  expect([liftOf('screen'), liftOf('modal')]).toEqual([0, 196]);
  // The field moves without a new focus event. It now ends at 340, well above 460, so the lift has
  // to be given back as the frames go on.
  top = 300;
  await advance(400);
  expect(liftOf('modal')).toBe(0);
});
