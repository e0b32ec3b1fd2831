// @vitest-environment jsdom
import { fireEvent, screen, waitFor } from '@testing-library/react';
import { useState } from 'react';
import { expect, it } from 'vitest';
import { PrimaryButton } from '../buttons/PrimaryButton';
import { rendersDuring } from '../testing/renderCounter';
import { renderUi } from '../testing/renderUi';
import { RetainedScreen } from './RetainedScreen';
import { useRefreshEffect, useVisibleEffect } from './screenEffects';
import { useScreenRefreshActive, useScreenVisible } from './screenVisibility';

/**
 * Its label shows both a prop and its own state, so a test can tell a fresh name from a kept
 * count.
 */
function Counter({ name }: { name: string }) {
  const [count, setCount] = useState(0);
  return <PrimaryButton label={`${name} ${count}`} onPress={() => setCount(count + 1)} />;
}

it('mounts when first shown, then stays frozen and out of reach while hidden', async () => {
  const shell = (active: boolean, name: string) => (
    <RetainedScreen active={active}>
      <Counter name={name} />
    </RetainedScreen>
  );
  const { rerender } = renderUi(shell(false, 'first'));
  expect(screen.queryByText('first 0')).toBeNull();

  // The first showing mounts Counter; the press then raises its count to 1, which has to survive
  // hiding.
  rerender(shell(true, 'first'));
  fireEvent.click(screen.getByRole('button'));
  rerender(shell(false, 'first'));
  expect(screen.queryByRole('button')).toBeNull();
  // With `active` false before and after, the memo comparison skips the update, so the new name is
  // not drawn yet.
  expect(await rendersDuring(() => rerender(shell(false, 'second')))).not.toHaveProperty('Counter');

  // Showing the screen brings the waiting name and the kept count together in one draw.
  expect(await rendersDuring(() => rerender(shell(true, 'second')))).toHaveProperty('Counter', 1);
  expect(screen.getByRole('button', { name: 'second 1' })).toBeTruthy();
});

it('lets a nested screen load only after each showing has been drawn', async () => {
  const seen: string[] = [];
  function Flags() {
    const flags = `${useScreenVisible() ? 'visible' : 'hidden'}${useScreenRefreshActive() ? ', loading' : ''}`;
    // Repeated draws with the same flags are recorded once, so the list holds transitions, not
    // render counts.
    if (seen.at(-1) !== flags) seen.push(flags);
    return null;
  }
  const shell = (active: boolean) => (
    <RetainedScreen active={active}>
      <RetainedScreen active>
        <Flags />
      </RetainedScreen>
    </RetainedScreen>
  );
  const loading = () => waitFor(() => expect(seen.at(-1)).toBe('visible, loading'));
  const { rerender } = renderUi(shell(true));
  await loading();
  rerender(shell(false));
  rerender(shell(true));
  await loading();
  // The inner screen is `active` throughout and follows the outer one. On the second showing the
  // committed number is still 1 while the showing is 2, so loading waits for a frame again.
  expect(seen).toEqual(['visible', 'visible, loading', 'hidden', 'visible', 'visible, loading']);
});

it('starts and stops the effects of a screen as it comes and goes, without drawing it again', async () => {
  const running = new Set<string>();
  function run(name: string) {
    running.add(name);
    return () => void running.delete(name);
  }
  function Watcher() {
    useVisibleEffect(() => run('clock'), []);
    useRefreshEffect(() => run('load'), []);
    return null;
  }
  // The element is created once, so a new shell alone gives React no reason to draw Watcher; its
  // effects follow the flags store instead.
  const watcher = <Watcher />;
  const shell = (active: boolean) => <RetainedScreen active={active}>{watcher}</RetainedScreen>;
  const { rerender, unmount } = renderUi(shell(true));
  await waitFor(() => expect([...running]).toEqual(['clock', 'load']));

  expect(await rendersDuring(() => rerender(shell(false)))).not.toHaveProperty('Watcher');
  expect([...running]).toEqual([]);
  rerender(shell(true));
  // The load is absent until a frame has begun, while the clock starts with the switch.
  expect([...running]).toEqual(['clock']);
  await waitFor(() => expect([...running]).toEqual(['clock', 'load']));
  unmount();
  expect([...running]).toEqual([]);
});
