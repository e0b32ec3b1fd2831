// @vitest-environment jsdom
import { fireEvent, screen } from '@testing-library/react';
import { it } from 'vitest';
import { PosSideDrawer } from '@/ui/drawer/PosSideDrawer';
import { PostcodeKeypad } from '@/ui/keypads/PostcodeKeypad';
import { PosToastStack } from '@/ui/notices/PosToastStack';
import { RetainedScreen } from '@/ui/screens/RetainedScreen';
import { fakeFrames } from '@/ui/testing/frames';
import { rendersDuring } from '@/ui/testing/renderCounter';
import { renderUi } from '@/ui/testing/renderUi';
import { MINUTES } from '@/ui/wheels/pickerDates';
import { WheelPicker } from '@/ui/wheels/WheelPicker';
import { figuresOf } from './support/figures';

const report = figuresOf('UI kit');
const NONE = { budget: 0, unit: 'renders' } as const;
/**
 * One function for the whole module, so these props keep their identity when something renders
 * again.
 */
const ignore = () => {};

it('a parent that updates', async () => {
  // Each call makes new elements and a new `onPress`, as a parent that renders again would. The
  // keys are expected to stay as they are despite the changed function.
  const shell = (active: boolean) => (
    <RetainedScreen active={active}>
      <PostcodeKeypad onPress={() => {}} />
    </RetainedScreen>
  );
  const { rerender } = renderUi(shell(true));
  const typing = await rendersDuring(() => {
    fireEvent.click(screen.getByLabelText('W'));
    rerender(shell(true));
  });
  report('keys redrawn by a key press', typing.KeyButton ?? 0, NONE);

  // The switch to hidden happens outside the count, because it may well render. What is counted is
  // the next update, with the screen already hidden.
  rerender(shell(false));
  const hidden = await rendersDuring(() => rerender(shell(false)));
  report('hidden screen, when its parent updates', hidden.PostcodeKeypad ?? 0, NONE);
});

it('motion', async () => {
  // Set up before anything renders, so that the test's own frames drive the motion from the start.
  const wait = fakeFrames();
  renderUi(
    <PosSideDrawer title="Table 4" onBack={ignore}>
      <PosToastStack notices={[{ id: 1, kind: 'success', title: 'Ticket fired' }]} />
      <WheelPicker values={MINUTES} onValueChange={ignore} />
    </PosSideDrawer>,
  );
  for (let notch = 0; notch < 10; notch++) fireEvent.wheel(screen.getByRole('slider'), { deltaY: 100 });
  // One frame passes uncounted, which leaves out renders that belong to the start of the motion.
  await wait(16);
  // Adds up the renders of whatever components were counted, not just the three named. With none,
  // the sum starts and stays at 0.
  const renders = Object.values(await rendersDuring(() => wait(500)));
  report(
    '30 frames of a moving toast, drawer and wheel',
    renders.reduce((sum, count) => sum + count, 0),
    NONE,
  );
});
