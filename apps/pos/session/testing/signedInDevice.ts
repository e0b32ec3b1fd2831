import type { TestRestaurant } from '@local-backend/testing/createRestaurant';
import {
  openRegister,
  type RegisterOptions,
  storageOfSetUpDevice,
} from '@local-backend/testing/openRegister';
import { testDevice } from '@/platform/testing/testDevice';
import type { AdminContext } from '../model/account';

/**
 * A tablet that is signed in and named at the restaurant, with the day open. After `start` its backend client works;
 * after `startUnlocked` the session also holds the location, the register and a staff member, and runs nothing in the
 * background. A second tablet needs a `deviceId` of its own.
 */
export async function signedInDevice(restaurant: TestRestaurant, options?: RegisterOptions) {
  const register = await openRegister(restaurant, options);
  const device = testDevice(restaurant.url);
  const { secure, plain } = storageOfSetUpDevice(restaurant, register);
  for (const [key, value] of Object.entries(secure)) device.secureStore.set(key, value);
  for (const [key, value] of Object.entries(plain)) device.keyValue.set(key, value);

  async function unlock() {
    const { restaurantId } = restaurant;
    const { registerId, registerNumber, name, staff } = register;
    const { admin, restaurants } = await restaurant.api<AdminContext>('/api/pos-auth/context');
    const { patchSession } = await import('../data/sessionStore');
    patchSession({
      status: 'signedIn',
      admin,
      restaurants,
      selectedRestaurant: restaurants.find(({ id }) => id === restaurantId),
      deviceName: name,
      deviceSetupComplete: true,
      adminPinStatus: 'ready',
      activeRegister: { id: registerId, restaurantId, registerNumber, name },
      registerStatus: 'open',
      reservationsEnabled: true,
      activeStaff: { id: staff.id, fullName: staff.name, roleName: 'Manager', roleColor: '#7C3AED' },
    });
  }

  return Object.assign(device, {
    register,
    startUnlocked: <Modules>(load: () => Promise<Modules>) => device.start(() => unlock().then(load)),
  });
}
