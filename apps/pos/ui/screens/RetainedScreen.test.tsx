// @vitest-environment jsdom
import { fireEvent, screen } from '@testing-library/react';
import { useState } from 'react';
import { expect, it } from 'vitest';
import { PrimaryButton } from '../buttons/PrimaryButton';
import { rendersDuring } from '../testing/renderCounter';
import { renderUi } from '../testing/renderUi';
import { RetainedScreen } from './RetainedScreen';
import { useScreenRefreshActive, useScreenVisible } from './screenVisibility';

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

  rerender(shell(true, 'first'));
  fireEvent.click(screen.getByRole('button'));
  rerender(shell(false, 'first'));
  expect(screen.queryByRole('button')).toBeNull();
  expect(await rendersDuring(() => rerender(shell(false, 'second')))).not.toHaveProperty('Counter');

  expect(await rendersDuring(() => rerender(shell(true, 'second')))).toHaveProperty('Counter', 1);
  expect(screen.getByRole('button', { name: 'second 1' })).toBeTruthy();
});

it('lets a nested screen load only after each showing has been drawn', () => {
  const seen: string[] = [];
  function Flags() {
    const flags = `${useScreenVisible() ? 'visible' : 'hidden'}${useScreenRefreshActive() ? ', loading' : ''}`;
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
  const { rerender } = renderUi(shell(true));
  rerender(shell(false));
  rerender(shell(true));
  expect(seen).toEqual(['visible', 'visible, loading', 'hidden', 'visible', 'visible, loading']);
});
