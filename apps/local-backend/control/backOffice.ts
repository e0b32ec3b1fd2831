/*
 * Makes the changes that reach a restaurant from outside its tablets: a reseller, switches, edited
 * data and guests calling for staff. Each control checks its input, then writes straight to the
 * database. Switches and staff calls take several statements, which share a transaction so that a
 * failure leaves nothing half done.
 */
import { z } from 'zod';
import { Refusal } from '../gateway/refusal';
import { seedPartnerLogo } from '../seed/supportAccounts';
import { control, forRestaurant } from './control';

/**
 * Serves twice: made partial it checks the input, and whole it types the row that is answered.
 */
const switches = z.object({ team: z.boolean(), reservations: z.boolean(), pinDisabled: z.boolean() });

export const backOfficeControls = {
  /** Hands the location to a reseller, whose artwork then closes its customer copies. */
  'assign-partner': control(forRestaurant, async ({ restaurantId }, { db: { sql }, storage }) => {
    // The partner is inserted first, because the restaurant's row needs its id.
    const [partner] = await sql.insert('private.partners', [{ name: 'Northgate Tills' }]);
    await sql('update restaurants set partner_id = $2 where id = $1', [restaurantId, partner?.id]);
    await seedPartnerLogo(sql, storage, restaurantId);
    return {};
  }),

  /** Sets the switches given and answers all three. The PIN is that of one register, or else of all. */
  switches: control(
    forRestaurant.extend(switches.partial().extend({ registerId: z.guid().nullish() }).shape),
    ({ restaurantId, registerId = null, team = null, reservations = null, pinDisabled = null }, { db }) =>
      db.transaction(async (sql) => {
        // Shared by both statements below, so each must pass the restaurant as $1 and the register
        // as $2. A null $2 makes the id equal itself, which matches all registers of the
        // restaurant.
        const registers = 'restaurant_id = $1 and id = coalesce($2, id)';
        // Null means not given. False is a real value that turns the PIN back on, so a plain truth
        // test would lose it.
        if (pinDisabled !== null) {
          await sql(`update pos_registers set pin_disabled = $3 where ${registers}`, [
            restaurantId,
            registerId,
            pinDisabled,
          ]);
        }
        // Runs even when just the PIN was given, since it also reads the answer; coalesce keeps a
        // switch that was left out. It follows the register update so that pinDisabled reflects
        // it. Without a registerId, one register with its PIN disabled is enough for true.
        const [current] = await sql<z.infer<typeof switches>>(
          `update restaurants
           set team_enabled = coalesce($3, team_enabled), reservations_enabled = coalesce($4, reservations_enabled)
           where id = $1
           returning team_enabled as team, reservations_enabled as reservations,
             exists (select from pos_registers where ${registers} and pin_disabled) as "pinDisabled"`,
          [restaurantId, registerId, team, reservations],
        );
        return current;
      }),
  ),

  /** Tells the tablets that a topic was edited. */
  'revise-data': control(
    forRestaurant.extend({ topic: z.enum(['menu', 'reservations', 'campaigns']) }),
    ({ restaurantId, topic }, { db }) =>
      db.sql.call('private.bump_revision', { p_restaurant_id: restaurantId, p_topic: topic }),
  ),

  /** Guests call for staff: at the table named, else at an occupied one, else at the first, where they sit down. */
  'call-staff': control(
    forRestaurant.extend({ table: z.string().optional() }),
    ({ restaurantId, table }, { db }) =>
      db.transaction(async (sql) => {
        // False sorts before true, so tables with an open session come first, then names decide.
        // If table 5 is joined to the session of table 4, sessionTableId is that of table 4 while
        // the answer still names table 5.
        const [seat] = await sql<{ tableId: string; table: string; roomId: string; sessionTableId: string }>(
          `select t.id as "tableId", t.name as table, t.room_id as "roomId", coalesce(s.table_id, t.id) as "sessionTableId"
         from restaurant_tables t
         left join table_sessions s on s.ended_at is null and (t.id = s.table_id or t.id = any (s.joined_table_ids))
         where t.restaurant_id = $1 and t.name = coalesce($2, t.name)
         order by s.id is null, t.name
         limit 1`,
          [restaurantId, table ?? null],
        );
        if (!seat) throw new Refusal(404, 'The restaurant has no such table.');
        // A table has at most one open session. If there is one, just its request time is renewed
        // and its guest count stays; otherwise a session for two guests begins.
        const sessionId = await sql.value<string>(
          `insert into table_sessions (restaurant_id, table_id, guest_count, staff_requested_at)
         values ($1, $2, 2, private.now($1))
         on conflict (table_id) where ended_at is null do update set staff_requested_at = excluded.staff_requested_at
         returning id`,
          [restaurantId, seat.sessionTableId],
        );
        return { sessionId, tableId: seat.tableId, table: seat.table, roomId: seat.roomId };
      }),
  ),
};
