import { expect, it } from 'vitest';
import type { NoticeInput } from './notice';
import { isPassiveConnectionNotice } from './passiveNotice';

it.each<[Partial<NoticeInput>, 'always' | 'offline' | 'never']>([
  [{ title: 'Could not load customer' }, 'offline'],
  [{ title: 'SETTINGS REFRESH', message: 'Network request failed' }, 'always'],
  [{ title: 'Could not load customer', message: 'The payment timed out' }, 'never'],
  [{ title: 'Printing', message: 'Failed to fetch', background: true }, 'always'],
  [{ title: 'Could not save PIN', message: 'Failed to fetch' }, 'never'],
  [{ title: 'Could not readjust the table' }, 'never'],
  [{ title: 'Could not load customer', kind: 'info' }, 'never'],
])('hides %o: %s', (fields, when) => {
  const notice: NoticeInput = { kind: 'error', title: '', ...fields };
  expect(isPassiveConnectionNotice(notice, false)).toBe(when === 'always');
  expect(isPassiveConnectionNotice(notice, true)).toBe(when !== 'never');
});
