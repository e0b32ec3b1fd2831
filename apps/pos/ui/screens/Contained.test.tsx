// @vitest-environment jsdom

import { fireEvent, screen } from '@testing-library/react';
import { expect, it, onTestFinished, vi } from 'vitest';
import { Text } from '../Text';
import { renderUi } from '../testing/renderUi';
import { Contained } from './Contained';

it('keeps an exception to the screen that threw it, and draws that screen again on request', () => {
  // React reports the caught exception through `console.error`, which is silenced for this test
  // alone.
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => logged.mockRestore());
  let isBroken = true;
  function Kitchen() {
    if (isBroken) throw new Error('An order without items');
    return <Text>Kitchen</Text>;
  }
  renderUi(
    <>
      <Text>Navigation</Text>
      <Contained>
        <Kitchen />
      </Contained>
    </>,
  );
  // Navigation is a sibling outside the boundary, so the exception leaves it drawn.
  expect(screen.queryByText('Navigation')).not.toBeNull();

  // Must come before the press: the retry draws Kitchen again, and it would throw again.
  isBroken = false;
  fireEvent.click(screen.getByRole('button', { name: 'Try again' }));
  expect(screen.queryByText('Kitchen')).not.toBeNull();
});
