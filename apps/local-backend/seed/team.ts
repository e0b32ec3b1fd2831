import type { SeedContext } from './context';

export const TEAM = {
  manager: { first_name: 'Maya', last_name: 'Patel', role: 'Manager', color: '#7C3AED', pin: '2580' },
  server: { first_name: 'Tom', last_name: 'Okafor', role: 'Server', color: '#059669', pin: '1470' },
  chef: { first_name: 'Lucia', last_name: 'Romano', role: 'Chef', color: '#EA580C', pin: '3690' },
};
const OWNER_PIN = '1234';

export interface SeededStaff {
  id: string;
  name: string;
  pin: string;
}

export async function seedTeam({ sql, restaurantId, ownerStaffId, isDemo }: SeedContext) {
  const setPin = (staffId: string, pin: string) =>
    sql.call('private.set_staff_pin', { p_staff_id: staffId, p_pin: pin });

  async function hire({ role, color, pin, ...names }: typeof TEAM.manager): Promise<SeededStaff> {
    const [roleRow] = await sql.insert('staff_roles', [{ restaurant_id: restaurantId, name: role, color }]);
    const id = crypto.randomUUID();
    await sql.insert('staff', [{ id, restaurant_id: restaurantId, role_id: roleRow?.id, ...names }]);
    await setPin(id, pin);
    return { id, name: `${names.first_name} ${names.last_name}`, pin };
  }

  // Whoever tries the demo chooses the owner's PIN, as a new owner would.
  if (!isDemo) await setPin(ownerStaffId, OWNER_PIN);
  return {
    ownerPin: OWNER_PIN,
    manager: await hire(TEAM.manager),
    server: await hire(TEAM.server),
    chef: await hire(TEAM.chef),
  };
}
