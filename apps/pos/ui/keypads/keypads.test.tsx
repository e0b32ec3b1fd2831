// @vitest-environment jsdom
import { fireEvent, screen } from '@testing-library/react';
import { useState } from 'react';
import { expect, it } from 'vitest';
import { Text } from '../Text';
import { rendersDuring } from '../testing/renderCounter';
import { renderUi } from '../testing/renderUi';
import { AmountKeypad } from './AmountKeypad';
import { PostcodeKeypad } from './PostcodeKeypad';
import { letterKeyWidths, unitKeyWidth } from './postcodeKeyWidths';

it.each([
  ['amount', AmountKeypad, ['7', 'Enter decimals', 'Delete last digit'], '7 decimal delete'],
  ['postcode', PostcodeKeypad, ['W', 'Space', 'Backspace', 'Search postcode'], 'W space delete search'],
])('the %s keypad reports to the latest handler and redraws no key', async (_, Keypad, names, typed) => {
  function Entry() {
    const [keys, setKeys] = useState<string[]>([]);
    return (
      <>
        <Text>{keys.join(' ')}</Text>
        <Keypad onPress={(key: string) => setKeys([...keys, key])} />
      </>
    );
  }
  expect(await rendersDuring(() => renderUi(<Entry />))).toHaveProperty('KeyButton');
  const renders = await rendersDuring(() => {
    for (const name of names) fireEvent.click(screen.getByLabelText(name));
  });
  expect(screen.getByText(typed)).toBeTruthy();
  expect(renders).not.toHaveProperty('KeyButton');
});

it('sizes the postcode keys so that every row ends flush', () => {
  expect([80, 1180, 5000].map(unitKeyWidth)).toEqual([1, 100, 137]);
  expect(letterKeyWidths([...'ASDFGHJKL'], 100)).toEqual(Array(9).fill(112));
  const bottomRow = letterKeyWidths([...'ZXCVBNM', 'space'], 100);
  expect(bottomRow.at(-1)).toBeCloseTo(1.5 * bottomRow[0]!);
  expect(bottomRow.reduce((sum, width) => sum + width + 8, -8)).toBeCloseTo(1072);
});
