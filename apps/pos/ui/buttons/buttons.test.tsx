// @vitest-environment jsdom
import { fireEvent, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { renderUi } from '../testing/renderUi';
import { Action } from './Action';
import { PosButton } from './PosButton';
import { SettingsActionButton } from './SettingsActionButton';
import { lightWhiteControlStyle } from './whiteControl';

it.each([
  ['light', 'white', true],
  ['light', 'rgba(255, 255, 255, 0.4)', true],
  ['light', 'rgba(255,255,255,0)', false],
  ['light', '#FFFFFE', false],
  ['light', 'no colour', false],
  ['dark', '#FFFFFF', false],
] as const)('in %s mode, lifts a control of %s: %s', (mode, color, lifted) => {
  expect(lightWhiteControlStyle(mode, color) !== undefined).toBe(lifted);
});

// The query asks for the name and the busy state together, so a button that dropped its label
// while busy would not be found.
it.each(['light', 'dark'] as const)('a busy button keeps its name and takes no press in %s mode', (mode) => {
  const onPress = vi.fn();
  renderUi(
    <>
      <PosButton busy centered label="Save" onPress={onPress} />
      <SettingsActionButton busy label="Save" onPress={onPress} />
    </>,
    mode,
  );
  const buttons = screen.getAllByRole('button', { name: 'Save', busy: true });
  for (const button of buttons) fireEvent.click(button);
  // The loop would pass just as well with one button found, so the count proves that both kinds
  // were pressed.
  expect(buttons).toHaveLength(2);
  expect(onPress).not.toHaveBeenCalled();
});

// A press event handed on to the function would take the place of the default, and `reload` would
// get an object instead of 1.
it('calls a function with its own default, and not with the touch', () => {
  const reload = vi.fn();
  renderUi(<Action label="Retry" onPress={(attempts = 1) => reload(attempts)} />);
  fireEvent.click(screen.getByRole('button', { name: 'Retry' }));
  expect(reload).toHaveBeenCalledWith(1);
});
