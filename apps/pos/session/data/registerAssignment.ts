import { keepTrying } from '@/backend/keepTrying';
import { backendErrorCode } from '@/backend/rpc';
import type { Unsubscribe } from '@/lib/listeners';
import { storeEffect } from '@/lib/storeEffect';
import type { AdminAccount } from '../model/account';
import type { PosRegister } from '../model/register';
import { readRegisterId, readSetup, storeRegisterId, storeSetup } from './deviceKeys';
import { assignRegister, readSwitch, renameRegister } from './registerApi';
import { loadRegisterState } from './registerState';
import { isStillAt, patchSession, requireLocation, session } from './sessionStore';

async function namedAfterDevice(register: PosRegister): Promise<PosRegister> {
  const { deviceName, namedAtRestaurantId } = await readSetup();
  const isNamedHere = namedAtRestaurantId === register.restaurantId && deviceName !== '';
  if (!isNamedHere || deviceName === register.name) return register;
  return renameRegister(register, deviceName).catch((error: unknown) => {
    console.error('Could not sync POS register name', error);
    return register;
  });
}

/** When the setting can't be read the PIN stays on, until the periodic refresh knows better. */
function isPinDisabled(registerId: string, admin: AdminAccount): Promise<boolean> {
  const params = { p_register_id: registerId, ...(admin.review && { p_disabled: true }) };
  return readSwitch('pos_pin_setting', params).catch(() => false);
}

async function assign(restaurantId: string, admin: AdminAccount, signal: AbortSignal) {
  const knownId = await readRegisterId(restaurantId, admin);
  const assigned = await assignRegister(restaurantId, knownId);
  if (signal.aborted) return;
  // Only when it is news, so that a till still starts on a full disk.
  if (assigned.id !== knownId) await storeRegisterId(assigned, admin);
  const activeRegister = await namedAfterDevice(assigned);
  const pinDisabled = await isPinDisabled(assigned.id, admin);
  if (!signal.aborted) patchSession({ activeRegister, pinDisabled });
}

/** Gives the device its register, and the state of the day, at whichever location is selected. */
export function followLocation(): Unsubscribe {
  return storeEffect(
    session,
    ({ selectedRestaurant, admin }) => [selectedRestaurant, admin],
    ({ selectedRestaurant, admin }, signal) => {
      if (!selectedRestaurant || !admin) return;
      const { id } = selectedRestaurant;
      const stopLoading = loadRegisterState(id);
      keepTrying(
        () => assign(id, admin, signal),
        signal,
        (error) => {
          console.error('Could not assign POS register', error);
          patchSession({ isStartRefused: backendErrorCode(error) !== null });
        },
      );
      return stopLoading;
    },
  );
}

export async function saveDeviceName(name: string): Promise<void> {
  const location = requireLocation();
  const deviceName = name.trim();
  if (!deviceName) throw new Error('Enter a name for this device.');
  const register = session.get().activeRegister;
  if (!register) throw new Error('Your register is still connecting. Try again in a moment.');

  const activeRegister = await renameRegister(register, deviceName);
  if (!isStillAt(location.id)) return;
  await storeSetup(location.id, deviceName);
  if (isStillAt(location.id)) patchSession({ deviceName, activeRegister, deviceSetupComplete: true });
}
