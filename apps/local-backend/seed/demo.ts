/*
 * Fills an empty database with demo restaurants and accounts, and writes the sign-in text that
 * describes them. Both halves share the email and password constants, but parts of the text, such
 * as the two locations and the group owner's PIN, are typed by hand and have to be changed along
 * with the seeding. Restaurants come first, because the reseller and the partner logo need their
 * ids.
 */
import type { Sql } from '../gateway/database/sql';
import type { Storage } from '../gateway/storage';
import { seedRestaurant } from './seedRestaurant';
import { markAsReviewAccount, seedPartnerLogo, seedReseller, seedSuperadmin } from './supportAccounts';
import { TEAM } from './team';

const OWNER_EMAIL = 'owner@korvel.test';
const GROUP_EMAIL = 'group@korvel.test';
const REVIEW_EMAIL = 'review@korvel.test';
const RESELLER_EMAIL = 'partner@korvel.test';
const SUPERADMIN_EMAIL = 'admin@korvel.test';
const password = process.env.KORVEL_DEMO_PASSWORD || 'korvel-demo';

/** What a first start finds. */
export async function seedDemo(sql: Sql, storage: Storage) {
  const { restaurantId } = await seedRestaurant(sql, storage, {
    ownerEmail: OWNER_EMAIL,
    isDemo: true,
    columns: { team_enabled: true },
  });
  const another = (ownerEmail: string, name: string, callsign: string, address: string) =>
    seedRestaurant(sql, storage, { ownerEmail, name, columns: { friendly_id: callsign, address } });

  // Both locations are given the same owner email; the phone number is then set through the owner
  // id that the first call returned.
  const soho = await another(GROUP_EMAIL, 'Saffron Soho', 'SAF-1', '21 Frith Street, London W1D 4RN');
  const quay = await another(GROUP_EMAIL, 'Saffron Quay', 'SAF-2', '3 Narrow Quay, Bristol BS1 4QA');
  await sql(`update private.accounts set phone_e164 = '+447700900123' where id = $1`, [soho.ownerId]);

  const review = await another(REVIEW_EMAIL, 'The Tasting Room', 'TASTE', '8 King Street, Leeds LS1 2HL');
  await markAsReviewAccount(sql, review.ownerId, review.restaurantId);

  // The restaurant of the review account is left out, so the reseller gets three of the four.
  const managed = [restaurantId, soho.restaurantId, quay.restaurantId];
  await seedReseller(sql, { email: RESELLER_EMAIL, password }, 'Northgate Tills', managed);
  await seedPartnerLogo(sql, storage, restaurantId);
  await seedSuperadmin(sql, { email: SUPERADMIN_EMAIL, password });
}

export function signInHelp(): string {
  // Read from TEAM, so a changed PIN, name or role shows up in the text by itself.
  const pins = Object.values(TEAM).map(
    ({ first_name, role, pin }) => `${pin} (${first_name}, ${role.toLowerCase()})`,
  );
  return [
    `Sign in as ${OWNER_EMAIL}. The code appears here and in the simulator panel beside the app.`,
    'Then choose an owner PIN, name the device, enter a PIN to open the day and count the drawer.',
    `Staff PINs: ${pins.join(', ')}.`,
    '',
    'Other accounts:',
    `  ${GROUP_EMAIL}    two locations, code by text message, owner PIN 1234`,
    `  ${REVIEW_EMAIL}   no code and no PIN, in test mode`,
    `  ${RESELLER_EMAIL}  a reseller, password ${password}`,
    `  ${SUPERADMIN_EMAIL}    a superadmin, password ${password}`,
  ].join('\n');
}
