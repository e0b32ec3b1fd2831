import { expect, it } from 'vitest';
import type { Restaurant } from './account';
import { isSetUpAt, restoredLocation } from './deviceSetup';
import { staffActionNotice, waitText } from './staffNotices';

const account = (role: string) => ({ id: 'account', role });
const location = (id: string) => ({ id }) as Restaurant;

it.each([
  ['owner', ['a'], null, false, 'a'],
  ['owner', ['a', 'b'], 'b', true, 'b'],
  ['owner', ['a', 'b'], 'gone', false, null],
  ['reseller', ['a'], null, false, null],
  ['reseller', ['a'], 'a', false, 'a'],
  ['superadmin', ['a'], 'a', true, null],
])('%s of %j who last chose %s (asked: %s) starts at %s', (role, ids, storedId, ask, expected) => {
  const context = { admin: account(role), restaurants: ids.map(location) };
  expect(restoredLocation(context, storedId, ask)?.id ?? null).toBe(expected);
});

it('takes a name given at another location for a delegate only', () => {
  const stored = { deviceName: 'Bar', namedAtRestaurantId: 'elsewhere' };
  expect(isSetUpAt(location('here'), account('owner'), stored)).toBe(false);
  expect(isSetUpAt(location('here'), account('reseller'), stored)).toBe(true);
});

it('words a wait', () => {
  expect([45, 60, 65, 600].map(waitText)).toEqual(['45s', '1m 00s', '1m 05s', '10m 00s']);
});

it('calls the register by its own name when it is closed', () => {
  const answer = { eventTitle: 'Register closed', eventMessage: 'There is no open register day to close.' };
  expect(staffActionNotice('close_register', answer, 'Bar $& Grill')).toEqual({
    kind: 'register',
    title: 'Bar $& Grill closed',
    message: 'There is no open day to close for Bar $& Grill.',
  });
});
