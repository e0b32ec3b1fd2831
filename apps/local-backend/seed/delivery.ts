import type { SeedContext } from './context';

/** The number of the sample call in the settings, and the simulator's own. */
const REGULAR = { name: 'Nadia Okafor', phone: '+447700900123', address: '3 Lantern Row, London EC1R 9ZA' };

/** Two delivery zones, and a regular who has had a delivery before. */
export async function seedDelivery({ sql, restaurantId }: SeedContext) {
  await sql.insert('private.delivery_zones', [
    { restaurant_id: restaurantId, name: 'Neighbourhood', radius_miles: 1.5, fee_minor: 250 },
    { restaurant_id: restaurantId, name: 'Across town', radius_miles: 3, fee_minor: 400 },
  ]);
  await sql.insert('customers', [
    {
      restaurant_id: restaurantId,
      full_name: REGULAR.name,
      phone_e164: REGULAR.phone,
      address: REGULAR.address,
      delivery_instructions: 'Second floor, ring twice',
      delivery_fee_amount: 250,
    },
  ]);
  return { regular: REGULAR };
}
