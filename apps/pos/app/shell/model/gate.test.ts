import { expect, it } from 'vitest';
import type { Restaurant } from '@/session/model/account';
import { type AuthState, INITIAL_AUTH_STATE } from '@/session/model/authState';
import { type GateScreen, gateScreenOf, isSafeToReload } from './gate';

const AT_PIN_PAD: AuthState = {
  ...INITIAL_AUTH_STATE,
  status: 'signedIn',
  admin: { id: 'owner', role: 'owner' },
  selectedRestaurant: { id: 'here' } as Restaurant,
  adminPinStatus: 'ready',
  deviceSetupComplete: true,
  activeRegister: { id: 'mine', restaurantId: 'here', registerNumber: 1, name: 'Bar' },
  registerStatus: 'open',
};
const activeStaff = { id: 'maya', fullName: 'Maya', roleName: 'Manager', roleColor: '#000' };
const delegate = { id: 'partner', role: 'reseller' };
const reviewer = { id: 'review', role: 'owner', review: { deviceName: 'Review', restaurantId: 'here' } };
const closingAt = (registerId: string) => ({ stage: 'closing', registerId }) as const;

it.each<[string, Partial<AuthState>, GateScreen, safeToReload: boolean]>([
  ['restoring', { status: 'loading' }, 'loading', false],
  ['signed out', { status: 'signedOut' }, 'sign-in', true],
  ['no location', { selectedRestaurant: null }, 'location-selection', false],
  ['a delegate without one', { selectedRestaurant: null, admin: delegate }, 'delegate-selection', false],
  ['owner PIN unknown', { adminPinStatus: 'loading', deviceSetupComplete: false }, 'owner-pin', false],
  ['a reviewer needs none', { adminPinStatus: 'error', admin: reviewer }, 'staff-pin', true],
  ['unnamed', { deviceSetupComplete: false, activeRegister: null }, 'device-name', false],
  ['no register yet', { activeRegister: null }, 'loading', false],
  ['a count hides the shell', { heldStage: closingAt('mine'), activeStaff }, 'control-sum', false],
  ['another register’s count', { heldStage: closingAt('other'), activeStaff }, 'main', false],
  ['a delegate never counts', { heldStage: closingAt('mine'), admin: delegate }, 'delegate-access', true],
  ['a delegate with the menu open', { staffMenuOpen: true, admin: delegate }, 'staff-pin', true],
])('%s', (_name, differences, screen, safeToReload) => {
  const state = { ...AT_PIN_PAD, ...differences };
  expect([gateScreenOf(state), isSafeToReload(state)]).toEqual([screen, safeToReload]);
});
