// Two tills work at two tables, in any order of events.
import { randomUUID } from 'node:crypto';
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { createRestaurant } from '../../testing/createRestaurant';
import { fireTab } from '../../testing/fireTab';
import { openRegister } from '../../testing/openRegister';
import { sampleLine, saveLines } from '../../testing/sampleTab';
import { seatTable } from '../../testing/seatedTables';

const CHARGE = 300;
const DISH = 850;
const TABLES = ['T4', 'T5'];

const stepArbitrary = fc.record({
  kind: fc.constantFrom(
    ...(['open', 'open', 'open', 'hold', 'add', 'add', 'empty', 'leave', 'fire', 'void', 'move'] as const),
    ...(['checkout', 'checkout', 'collect', 'pay', 'pay', 'payTable', 'wait'] as const),
  ),
  till: fc.nat(1),
  pick: fc.nat(20),
});
type Step = typeof stepArbitrary extends fc.Arbitrary<infer Value> ? Value : never;
type Ticket = { id: string; session: string; order: string | null; total: number; isHeld: boolean };
type Screen = { id: string; dishes: number; isRemoved: boolean };
type Bill = { revision: number; entries: { tab: { total_amount: number; service_charge_amount: number } }[] };

/** One till holds the ticket with the charge, the other pays the rest, and that ticket goes. Chance seldom gets that far. */
const OPENING: Step[] = [
  { kind: 'open', till: 0, pick: 1 },
  ...(['open', 'checkout', 'pay', 'void'] as const).map((kind) => ({ kind, till: 1, pick: 1 })),
];

const chargeOn = ({ dishes, isRemoved }: Screen) => (dishes > 0 && !isRemoved ? CHARGE : 0);
const totalOn = (screen: Screen) => screen.dishes * DISH + chargeOn(screen);

async function service() {
  const columns = { service_charge_type: 'amount', service_charge_amount: CHARGE };
  const restaurant = await createRestaurant({ only: ['floor'], columns });
  const register = await openRegister(restaurant);
  const { sql, rpc, restaurantId, seeded } = restaurant;
  const p_staff_id = register.staffId;
  const at = (p_session_id: string) => ({ p_restaurant_id: restaurantId, p_session_id });
  const tills = [restaurant.anotherDevice(), restaurant.anotherDevice()].map((device) => ({
    ...device,
    screen: null as Screen | null,
    asking: null as { id: string; total: number } | null,
  }));
  type Till = (typeof tills)[number];

  const tickets = () =>
    sql<Ticket>(
      `select tabs.id, tabs.table_session_id as session, orders.id as order, total_amount as total,
         private.is_ticket_held(tabs) as "isHeld"
       from tabs left join orders on pos_tab_id = tabs.id
       where tabs.restaurant_id = $1 and (tabs.status = 'open' or private.is_unpaid(orders)) order by tab_number`,
      [restaurantId],
    );
  const sessionAt = async (table: string) =>
    (await sql.value<string | null>('select (private.session_at($1, $2)).id', [
      restaurantId,
      seeded.floor.tableIds[table],
    ])) ?? (await seatTable(restaurant, register, table)).id;

  async function save(till: Till, change: Partial<Screen>) {
    const screen = Object.assign(till.screen!, change);
    const lines = screen.dishes ? [sampleLine('Calamari', DISH, screen.dishes)] : [];
    await saveLines(till, { id: screen.id, staffId: p_staff_id }, lines, {
      p_kind: 'standard',
      p_service_charge_removed: screen.isRemoved,
      p_service_charge_amount: chargeOn(screen),
      p_total_amount: totalOn(screen),
    });
  }

  async function hold(till: Till, p_tab_id: string) {
    if (!(await till.rpc('claim_pos_tab_edit', { p_tab_id }))) return;
    type Draft = { items: { quantity: number }[]; serviceChargeRemoved: boolean };
    const draft = await till.rpc<Draft>('get_pos_tab_draft', { p_tab_id });
    till.screen = {
      id: p_tab_id,
      dishes: draft.items[0]?.quantity ?? 0,
      isRemoved: draft.serviceChargeRemoved,
    };
  }

  async function payTable(session: string) {
    const { revision, entries } = await rpc<Bill>('get_pos_table_checkout', at(session));
    if (entries.length === 0) return;
    const tender = { p_method: 'card', p_cash_received: 0, p_tip: 0, p_is_test: false };
    const payment = {
      ...at(session),
      ...tender,
      p_staff_id,
      p_request_id: randomUUID(),
      p_revision: revision,
    };
    const total = entries.reduce((sum, { tab }) => sum + tab.total_amount, 0);
    expect(await rpc('complete_pos_table_payment', payment)).toMatchObject({ total });
  }

  async function perform({ kind, till: side, pick }: Step) {
    const till = tills[side]!;
    const { screen, asking } = till;
    const unpaid = await tickets();
    const ticket = unpaid[pick % unpaid.length];
    const table = TABLES[pick % 2]!;
    const p_tab_id = ticket?.id;

    if (asking && kind !== 'void' && kind !== 'move') {
      till.asking = null;
      const payment = { p_tab_id: asking.id, p_staff_id, p_is_test: false };
      await till.rpc('complete_pos_external_card_payment', payment).then(
        (answer) => expect(answer).toMatchObject([{ charge_amount: asking.total }]),
        (error) => expect(error.message).toMatch(/has changed|already been paid/),
      );
    } else if (kind === 'open') {
      const request = {
        ...register.at,
        ...at(await sessionAt(table)),
        p_staff_id,
        p_request_id: randomUUID(),
      };
      await hold(till, (await till.rpc<{ id: string }>('open_pos_session_ticket', request)).id);
      if (pick % 5) await save(till, { dishes: 1 });
    } else if (kind === 'hold' && ticket && !ticket.order) {
      await hold(till, ticket.id);
    } else if ((kind === 'add' || kind === 'empty') && screen) {
      await save(till, { dishes: kind === 'add' ? screen.dishes + 1 : 0 });
    } else if (kind === 'leave' && screen) {
      await till.rpc('release_pos_tab_edit', { p_tab_id: screen.id });
      till.screen = null;
    } else if (kind === 'fire' && screen?.dishes) {
      await fireTab({ ...restaurant, rpc: till.rpc }, register, screen.id);
    } else if (kind === 'void' && ticket && !ticket.order) {
      await till.rpc('void_pos_draft_tab', { p_restaurant_id: restaurantId, p_tab_id, p_staff_id });
    } else if (kind === 'move' && ticket && (await sessionAt(table)) !== ticket.session) {
      const p_table_id = seeded.floor.tableIds[table];
      await till.rpc('move_pos_session_ticket', { ...at(ticket.session), p_tab_id, p_table_id });
    } else if (kind === 'checkout' && screen?.dishes) {
      await save(till, {
        isRemoved: !(await till.rpc('claim_pos_ticket_service_charge', { p_tab_id: screen.id })),
      });
      till.asking = { id: screen.id, total: totalOn(screen) };
    } else if (kind === 'collect' && ticket?.order) {
      type Unpaid = { tab: { total_amount: number } };
      const { tab } = await till.rpc<Unpaid>('get_pos_unpaid_checkout', { p_order_id: ticket.order });
      till.asking = { id: ticket.id, total: tab.total_amount };
    } else if (kind === 'payTable' && ticket) {
      await payTable(ticket.session);
    } else if (kind === 'wait') {
      await sql(
        `update table_sessions set fixed_charge_asked_at = fixed_charge_asked_at - interval '3 minutes'
         where restaurant_id = $1`,
        [restaurantId],
      );
    }
  }

  async function check() {
    const unpaid = await tickets();
    for (const till of tills) {
      const held = unpaid.find(({ id, order }) => id === till.screen?.id && !order);
      if (held) expect(held.total, 'a draft is as its till shows it').toBe(totalOn(till.screen!));
      else till.screen = null;
      if (!unpaid.some(({ id }) => id === till.asking?.id)) till.asking = null;
    }
    type Party = { id: string; isSeated: boolean; hasCharge: boolean; paid: number | null };
    const parties = await sql<Party>(
      `select id, ended_at is null as "isSeated", not exists (
         select from tabs join private.left_fixed_charges on tab_id = tabs.id join table_sessions former on former.id = session_id
         where table_session_id = session.id and former.table_id = session.table_id and session.fixed_charge = 'paid'
       ) as "hasCharge", (
         select sum(restaurant_service_fee_amount)::integer from orders
         where table_session_id = session.id and payment_status <> 'not_paid'
       ) as paid
       from table_sessions session where restaurant_id = $1`,
      [restaurantId],
    );
    for (const { id, isSeated, hasCharge, paid } of parties) {
      // Its last ticket was moved away and back, after the charge had been paid with another.
      const charge = hasCharge || paid ? CHARGE : 0;
      const { entries } = isSeated ? await rpc<Bill>('get_pos_table_checkout', at(id)) : { entries: [] };
      const charged = entries.reduce((sum, { tab }) => sum + tab.service_charge_amount, paid ?? 0);
      expect(charged).toBe(paid === null && entries.length === 0 ? 0 : charge);
      expect(paid ?? charge, 'the first payment bears it').toBe(charge);
      const isBeingServed = unpaid.some(
        ({ session, total, isHeld }) => session === id && (total > 0 || isHeld),
      );
      expect(isSeated, 'seated until settled').toBe(paid === null || isBeingServed);
    }
  }

  return { perform, check };
}

test.each([1, 2, 3])('a table pays a fixed service charge once, as shown, with seed %i', async (seed) => {
  const { perform, check } = await service();
  for (const step of [...OPENING, ...fc.sample(stepArbitrary, { seed, numRuns: 120, unbiased: true })]) {
    await perform(step).catch((error) => expect(error.message).toMatch(/is being paid with/));
    await check();
  }
});

test.each(['in the kitchen', 'a draft'])(
  'a link for a ticket that is %s asks for a new total once another ticket has borne the charge',
  async (state) => {
    const columns = { service_charge_type: 'amount', service_charge_amount: CHARGE };
    const restaurant = await createRestaurant({ only: ['floor'], columns });
    const register = await openRegister(restaurant);
    const { rpc, sql, control, api, advanceClock } = restaurant;
    const table = await seatTable(restaurant, register, 'T4');
    const first = await table.addFired();
    const linked = await table.addDraft();
    await table.change('service_charge', true);
    const openBill = async (tabId: string, device = restaurant) =>
      device.rpc('get_pos_unpaid_checkout', {
        p_order_id: await sql.value('select id from orders where pos_tab_id = $1', [tabId]),
      });

    if (state === 'in the kitchen') {
      await fireTab(restaurant, register, linked);
      await openBill(linked);
    } else {
      await rpc('claim_pos_tab_edit', { p_tab_id: linked });
      await rpc('claim_pos_ticket_service_charge', { p_tab_id: linked });
      await saveLines(restaurant, { id: linked, staffId: register.staffId }, [sampleLine('Soup', DISH)], {
        p_service_charge_amount: CHARGE,
        p_total_amount: DISH + CHARGE,
      });
    }
    await api('/api/pos/paylink', { tabId: linked, isTest: false, delivery: 'qr' });
    expect(await control('payment-links')).toHaveLength(1);

    await advanceClock(3 * 60_000);
    const bar = { ...restaurant, ...restaurant.anotherDevice() };
    await openBill(first, bar);
    const payment = { p_tab_id: first, p_staff_id: register.staffId, p_is_test: false };
    expect(await bar.rpc('complete_pos_external_card_payment', payment)).toMatchObject([
      { service_charge_amount: CHARGE },
    ]);
    expect(await control('payment-links')).toEqual([]);
  },
);
