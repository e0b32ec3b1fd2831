import { expect, it } from 'vitest';
import { isBrightColor } from './colorBrightness';

it('calls a colour bright above a luma of 165, and nothing that it cannot read', () => {
  const colors = ['#FFC600', '#0059FF', '#A5A5A5', 'a6a6a6', '#FFF', 'white', null];
  expect(colors.filter(isBrightColor)).toEqual(['#FFC600', 'a6a6a6']);
});
