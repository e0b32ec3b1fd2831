import { isUuid } from '@/lib/uuid';
import { keyValue } from '@/platform/keyValue';
import type { AdminAccount } from '../model/account';
import type { StoredSetup } from '../model/deviceSetup';
import type { PosRegister } from '../model/register';

// Signing out keeps all of these, so that the next sign-in finds its location, name and register again.
const SELECTED_RESTAURANT = 'korvel-pos-selected-restaurant';
const DEVICE_NAME = 'korvel-pos-device-name:v1';
const NAMED_AT = 'korvel-pos-device-restaurant:v1';

/** A review account keeps a register of its own, as it switches that register's PIN off. */
const registerKey = (restaurantId: string, admin?: AdminAccount) =>
  `korvel-pos-register:${restaurantId}${admin?.review ? `:review:${admin.id}` : ''}`;

export async function readRegisterId(restaurantId: string, admin?: AdminAccount): Promise<string | null> {
  const stored = await keyValue.getItem(registerKey(restaurantId, admin));
  // The backend would refuse a damaged id at every attempt.
  return isUuid(stored) ? stored : null;
}

export const storeRegisterId = ({ restaurantId, id }: PosRegister, admin: AdminAccount) =>
  keyValue.setItem(registerKey(restaurantId, admin), id);

export async function readSetup(): Promise<StoredSetup> {
  const [selectedRestaurantId, deviceName, namedAtRestaurantId] = await Promise.all([
    keyValue.getItem(SELECTED_RESTAURANT),
    keyValue.getItem(DEVICE_NAME),
    keyValue.getItem(NAMED_AT),
  ]);
  return { selectedRestaurantId, deviceName: deviceName?.trim() ?? '', namedAtRestaurantId };
}

export function storeSelection(restaurantId: string | null): Promise<void> {
  return restaurantId
    ? keyValue.setItem(SELECTED_RESTAURANT, restaurantId)
    : keyValue.removeItem(SELECTED_RESTAURANT);
}

export const storeNamedAt = (restaurantId: string) => keyValue.setItem(NAMED_AT, restaurantId);

export async function storeSetup(restaurantId: string, deviceName: string): Promise<void> {
  await Promise.all([
    keyValue.setItem(DEVICE_NAME, deviceName),
    storeNamedAt(restaurantId),
    storeSelection(restaurantId),
  ]);
}
