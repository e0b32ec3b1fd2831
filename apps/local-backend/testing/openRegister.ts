import type { ReadyRegister } from '../control/sessionShortcuts';
import type { SeededStaff } from '../seed/team';
import type { TestRestaurant } from './createRestaurant';

export interface RegisterOptions {
  /** The device that `restaurant.rpc` calls from, unless given. */
  deviceId?: string;
  name?: string;
  dayOpen?: boolean;
}

/** A named register with the day open, and the staff member who works at it: the manager, or without a team the owner. */
export async function openRegister(restaurant: TestRestaurant, options: RegisterOptions = {}) {
  const { deviceId = restaurant.deviceId, name = 'Front counter', dayOpen } = options;
  const register = await restaurant.control<ReadyRegister>('ready-register', { deviceId, name, dayOpen });
  const owner: SeededStaff = { id: restaurant.ownerStaffId, name: 'Olivia Hart', pin: '' };
  const staff = restaurant.seeded.team?.manager ?? owner;
  return {
    ...register,
    deviceId,
    name,
    staff,
    staffId: staff.id,
    /** The two parameters that most functions begin with. */
    at: { p_restaurant_id: restaurant.restaurantId, p_register_id: register.registerId },
  };
}

export type TestRegister = Awaited<ReturnType<typeof openRegister>>;

/** What a tablet's two stores hold once it has been signed in and named at this register. */
export function storageOfSetUpDevice({ url, restaurantId, session }: TestRestaurant, register: TestRegister) {
  return {
    secure: { [`sb-${new URL(url).hostname.split('.')[0]}-auth-token`]: JSON.stringify(session) },
    plain: {
      'korvel.pos-device-id.v1': register.deviceId,
      'korvel-pos-selected-restaurant': restaurantId,
      'korvel-pos-device-name:v1': register.name,
      'korvel-pos-device-restaurant:v1': restaurantId,
      [`korvel-pos-register:${restaurantId}`]: register.registerId,
    },
  };
}
