import { randomUUID } from 'node:crypto';
import { describe, expect, it } from 'vitest';
import { createRestaurant } from '../../testing/createRestaurant';
import { fireTab } from '../../testing/fireTab';
import { openRegister } from '../../testing/openRegister';
import { openSampleTab, sampleLine, saveLines } from '../../testing/sampleTab';
import { seatedTables, seatTable } from '../../testing/seatedTables';

type Amounts = Record<`${'discount' | 'service_charge' | 'tax' | 'total'}_amount`, number>;
type Bill = { revision: number; entries: { tab: Amounts & { id: string }; orderId?: string }[] };

async function dining(columns: Record<string, unknown> = {}) {
  const restaurant = await createRestaurant({ only: ['floor', 'menu'], columns });
  const register = await openRegister(restaurant);
  const { rpc, sql, restaurantId } = restaurant;
  const table = await seatTable(restaurant, register, 'T4');
  const byStaff = { ...table.at, p_staff_id: register.staffId };
  const bill = () => rpc<Bill>('get_pos_table_checkout', table.at);
  return {
    ...restaurant,
    restaurant,
    register,
    table,
    byStaff,
    bill,
    tableId: (name: string) => restaurant.seeded.floor.tableIds[name],
    seat: (name: string, guests?: number) => seatTable(restaurant, register, name, guests),
    column: (name: string, from: string, order: string) =>
      sql.value(`select jsonb_agg(${name} order by ${order}) from ${from} where restaurant_id = $1`, [
        restaurantId,
      ]),
    change: async (p_action: string, p_value: unknown) =>
      rpc<Bill>('update_pos_table_summary', {
        ...byStaff,
        p_revision: (await bill()).revision,
        p_action,
        p_value,
      }),
    cashPayment: async (p_cash_received: number) => ({
      ...byStaff,
      p_request_id: randomUUID(),
      p_revision: (await bill()).revision,
      p_method: 'cash',
      p_cash_received,
      p_tip: 100,
      p_is_test: false,
    }),
  };
}

const amounts = ({ entries }: Bill, name: keyof Amounts) => entries.map(({ tab }) => tab[name]);

describe('the bill', () => {
  it('spreads a discount exactly and charges service as the order screen will, on fired orders too', async () => {
    const { table, change, column, seeded } = await dining({
      service_charge_rate: 12.5,
      tax_inclusive_pricing: false,
    });
    const line = { ...sampleLine('Calamari', 333), itemId: seeded.menu.items.Calamari };
    await table.addFired([line]);
    await table.addDraft([line]);
    await table.addDraft([line]);
    await table.addDraft([]);

    await change('service_charge', true);
    const bill = await change('discount', { mode: 'amount', value: 100, excludeModifiers: false });
    expect(amounts(bill, 'discount_amount')).toEqual([33, 34, 33]);
    expect(amounts(bill, 'service_charge_amount')).toEqual([38, 37, 38]);
    expect(amounts(bill, 'total_amount')).toEqual([398, 396, 398]);
    const order = 'array[food_subtotal_amount, discount_amount, tax_amount, customer_total_amount]';
    expect(await column(order, 'orders', 'id')).toEqual([[300, 33, 60, 398]]);

    await change('discount', null);
    await change('service_charge', false);
    expect(await column(order, 'orders', 'id')).toEqual([[333, 0, 67, 400]]);
  });

  it('takes a ticket’s share of a discount along when it is voided or moved', async () => {
    const { table, seat, bill, change, rpc, register, restaurantId, tableId } = await dining();
    const friends = await seat('T5');
    const [steak, cake] = [
      await table.addDraft([sampleLine('Steak', 2000)]),
      await table.addDraft([sampleLine('Cake', 1000)]),
    ];
    await table.addFired([sampleLine('Wine', 3000)]);
    await change('discount', { mode: 'amount', value: 1200, excludeModifiers: false });
    const staff = { p_restaurant_id: restaurantId, p_staff_id: register.staffId };
    await rpc('void_pos_draft_tab', { ...staff, p_tab_id: steak });
    await rpc('move_pos_session_ticket', { ...table.at, p_tab_id: cake, p_table_id: tableId('T5') });
    expect(amounts(await bill(), 'total_amount')).toEqual([2400]);
    expect(amounts(await rpc('get_pos_table_checkout', friends.at), 'total_amount')).toEqual([800]);
  });

  it('leaves modifiers out of a discount that excludes them, and charges a fixed service charge once', async () => {
    const { table, change } = await dining({ service_charge_type: 'amount', service_charge_amount: 300 });
    const withBacon = { ...sampleLine('Burger', 1200, 2), modifiers: [{ unitPriceMinor: 100, quantity: 2 }] };
    await table.addDraft([withBacon]);
    await table.addDraft();
    const bill = await change('discount', { mode: 'percent', value: 5000, excludeModifiers: true });
    expect(amounts(bill, 'discount_amount')).toEqual([1000, 325]);
    expect(amounts(await change('service_charge', true), 'service_charge_amount')).toEqual([300, 0]);
  });

  it('has one fixed service charge, whichever tickets are opened there, moved there or joined to it', async () => {
    const { table, seat, bill, change, rpc, register, restaurant, byStaff, tableId, column } = await dining({
      service_charge_type: 'amount',
      service_charge_amount: 300,
    });
    const open = async (from: typeof byStaff) => {
      const request = { ...register.at, ...from, p_request_id: randomUUID() };
      return rpc<{ id: string; service_charge_removed: boolean }>('open_pos_session_ticket', request);
    };
    const ring = async (ticket: Awaited<ReturnType<typeof open>>) => {
      const p_service_charge_amount = ticket.service_charge_removed ? 0 : 300;
      await saveLines(restaurant, { id: ticket.id, staffId: register.staffId }, [sampleLine('Soup', 650)], {
        p_kind: 'standard',
        p_service_charge_removed: ticket.service_charge_removed,
        p_service_charge_amount,
        p_total_amount: 650 + p_service_charge_amount,
      });
      return ticket.id;
    };
    // Left empty, the first hands the charge on.
    await open(byStaff);
    await ring(await open(byStaff));
    await ring(await open(byStaff));
    expect(amounts(await bill(), 'total_amount')).toEqual([950, 650]);

    const atOther = async (name: string) => {
      const { at } = await seat(name);
      return { at, id: await ring(await open({ ...byStaff, ...at })) };
    };
    const moved = await atOther('T6');
    await rpc('move_pos_session_ticket', { ...moved.at, p_tab_id: moved.id, p_table_id: tableId('T4') });
    await fireTab(restaurant, register, (await atOther('T5')).id);
    const join = { ...register.at, p_staff_id: register.staffId, p_request_id: randomUUID() };
    await rpc('join_pos_tables', { ...join, p_table_ids: ['T4', 'T5'].map(tableId) });
    expect(amounts(await bill(), 'total_amount')).toEqual([950, 650, 650, 650]);
    expect(await column('customer_total_amount', 'orders', 'id')).toEqual([650]);

    expect(amounts(await change('service_charge', false), 'service_charge_amount')).toEqual([0, 0, 0, 0]);
    await ring(await open(byStaff));
    await table.addDraft([sampleLine('Steak', 2000)]);
    const charges = amounts(await change('service_charge', true), 'service_charge_amount');
    expect(charges).toEqual([0, 0, 0, 0, 0, 300]);
  });

  it('keeps the fixed charge due while all that was ordered is free of charge, and only once', async () => {
    const { table, change, rpc, byStaff, register, restaurant } = await dining({
      service_charge_type: 'amount',
      service_charge_amount: 300,
    });
    await table.addFired();
    await change('service_charge', true);
    await change('discount', { mode: 'foc', value: 0 });
    expect(amounts(await change('discount', null), 'total_amount')).toEqual([950]);

    await change('discount', { mode: 'foc', value: 0 });
    const request = { ...register.at, ...byStaff, p_request_id: randomUUID() };
    const { id } = await rpc<{ id: string }>('open_pos_session_ticket', request);
    await saveLines(restaurant, { id, staffId: register.staffId }, [sampleLine('Soup', 650)]);
    expect(amounts(await change('discount', null), 'service_charge_amount')).toEqual([0, 300]);
  });

  it.each([
    { when: 'what was ordered before they sat down', isDecided: false },
    { when: 'what was ordered at their table', isDecided: true },
  ])(
    'charges for service on a new ticket, unless staff have taken that off $when',
    async ({ when, isDecided }) => {
      const { restaurant, register, table, rpc, sql, tableId } = await dining({ service_charge_rate: 12.5 });
      const isAtTable = when.includes('at their table');
      const first = isAtTable ? await table.addDraft() : (await openSampleTab(restaurant, register)).id;
      await table.save(first, [sampleLine('Soup', 650)]);
      const at = { p_restaurant_id: restaurant.restaurantId };
      const seat = { p_tab_id: first, p_table_id: tableId('T5'), p_guest_count: 2 };
      if (!isAtTable) await rpc('assign_pos_quick_tab_table', { ...at, ...seat });
      const p_session_id = await sql.value('select table_session_id from tabs where id = $1', [first]);
      const p_staff_id = register.staffId;
      const next = await rpc<{ service_charge_removed: boolean }>('open_pos_session_ticket', {
        ...register.at,
        p_session_id,
        p_staff_id,
        p_request_id: randomUUID(),
      });
      expect(next.service_charge_removed).toBe(isDecided);
    },
  );

  it('starts a new ticket without the fixed service charge that the table has paid', async () => {
    const { table, change, rpc, control, register, byStaff } = await dining({
      service_charge_type: 'amount',
      service_charge_amount: 300,
    });
    const paid = await table.addDraft();
    await change('service_charge', true);
    // Guests who order by QR stay seated with nothing to pay.
    await control('order-by-qr', { table: 'T4', paid: true });
    await rpc('complete_pos_external_card_payment', {
      p_tab_id: paid,
      p_staff_id: register.staffId,
      p_is_test: false,
    });
    const request = { ...register.at, ...byStaff, p_request_id: randomUUID() };
    expect(await rpc('open_pos_session_ticket', request)).toMatchObject({ service_charge_removed: true });
  });

  it.each(['another table', 'a takeaway'])(
    'charges it no second time on a last ticket that was made %s by mistake, and is put back',
    async (mistake) => {
      const { table, seat, change, rpc, sql, register, restaurantId, tableId } = await dining({
        service_charge_type: 'amount',
        service_charge_amount: 300,
      });
      const wrong = await seat('T5');
      const [p_tab_id, last] = [await table.addFired(), await table.addDraft()];
      await change('service_charge', true);
      await rpc('complete_pos_external_card_payment', {
        p_tab_id,
        p_staff_id: register.staffId,
        p_is_test: false,
      });
      const ticket = { p_restaurant_id: restaurantId, p_tab_id: last };
      const moveTo = (from: typeof table, name: string) =>
        rpc('move_pos_session_ticket', { ...from.at, ...ticket, p_table_id: tableId(name) });

      if (mistake === 'a takeaway') {
        await rpc('change_pos_tab_order_type', { ...ticket, p_fulfillment_type: 'to_go' });
        await rpc('assign_pos_quick_tab_table', { ...ticket, p_table_id: tableId('T4'), p_guest_count: 2 });
      } else {
        await moveTo(table, 'T5');
        await seat('T4');
        await moveTo(wrong, 'T4');
      }
      expect(await sql.value('select total_amount from tabs where id = $1', [last])).toBe(650);
    },
  );

  it('charges service on a waiter’s ticket also where the guests have ordered by QR, until staff take it off', async () => {
    const { table, change, rpc, control, register, byStaff } = await dining({ service_charge_rate: 12.5 });
    const openTicket = () =>
      rpc('open_pos_session_ticket', { ...register.at, ...byStaff, p_request_id: randomUUID() });
    await control('order-by-qr', { table: 'T4', paid: false });
    expect(await openTicket()).toMatchObject({ service_charge_removed: false });
    await table.addFired();
    await change('service_charge', false);
    expect(await openTicket()).toMatchObject({ service_charge_removed: true });
    expect(amounts(await change('service_charge', true), 'service_charge_amount')).toEqual([0, 81]);
  });

  it('puts no fixed charge on guests’ own QR order when a dish that was rung up there by mistake moves away', async () => {
    const { table, seat, bill, rpc, control, register, byStaff, tableId, restaurant } = await dining({
      service_charge_type: 'amount',
      service_charge_amount: 300,
    });
    await seat('T5');
    await control('order-by-qr', { table: 'T4' });
    const request = { ...register.at, ...byStaff, p_request_id: randomUUID() };
    const { id } = await rpc<{ id: string }>('open_pos_session_ticket', request);
    const charged = { p_kind: 'standard', p_service_charge_amount: 300, p_total_amount: 950 };
    await saveLines(restaurant, { id, staffId: register.staffId }, [sampleLine('Soup', 650)], charged);
    expect(amounts(await bill(), 'total_amount')).toEqual([1250, 950]);
    await rpc('move_pos_session_ticket', { ...table.at, p_tab_id: id, p_table_id: tableId('T5') });
    expect(amounts(await bill(), 'total_amount')).toEqual([1250]);
  });

  it('is paid whole or not at all, once, and only as it was seen', async () => {
    const { table, rpc, column, cashPayment, restaurant } = await dining();
    const pay = (payment: object) => rpc('complete_pos_table_payment', payment);
    await table.addFired();
    const draft = await table.addDraft();
    const stale = await cashPayment(5000);
    await table.save(draft, [sampleLine('Steak', 2000)]);
    await expect(pay(stale)).rejects.toThrow('The table bill has changed.');
    await expect(pay(await cashPayment(1000))).rejects.toThrow('less than the total');
    expect(await column('amount', 'payment_transactions', 'amount')).toBeNull();

    const payment = await cashPayment(3000);
    const answer = await pay(payment);
    expect(answer).toMatchObject({ total: 2650, tip: 100, change: 250, payments: { length: 2 } });
    expect(await pay(payment)).toEqual(answer);
    await expect(pay({ ...payment, p_tip: 0 })).rejects.toThrow('already been paid');
    await expect(pay({ ...payment, p_request_id: randomUUID() })).rejects.toThrow('Do not charge it again.');
    expect(await column('amount', 'payment_transactions', 'amount')).toEqual([650, 2100]);
    expect(await seatedTables(restaurant)).toEqual([]);
  });
});

describe('a session', () => {
  it('ends with its last ticket paid alone, unless its guests order by QR', async () => {
    const { table, rpc, register, control, restaurant, byStaff } = await dining();
    const payAlone = (p_tab_id: string) =>
      rpc('complete_pos_external_card_payment', { p_tab_id, p_staff_id: register.staffId, p_is_test: false });
    const [first, second] = [await table.addFired(), await table.addDraft()];
    const qr = await control<{ sessionId: string }>('order-by-qr', { paid: true });
    await payAlone(first);
    await expect(rpc('clear_pos_qr_table', byStaff)).rejects.toThrow('unpaid tickets');
    await payAlone(second);
    expect(await seatedTables(restaurant)).toEqual(['T3']);
    await rpc('clear_pos_qr_table', { ...byStaff, p_session_id: qr.sessionId });
    expect(await seatedTables(restaurant)).toEqual([]);
  });

  it.each(['voided', 'moved', 'made a takeaway', 'declined', 'emptied and left'] as const)(
    'ends when its last unpaid ticket is %s, but only if its guests have paid for another',
    async (fate) => {
      const { table, seat, rpc, sql, register, restaurant, restaurantId, tableId } = await dining();
      const p_staff_id = register.staffId;
      const [undecided] = [await seat('T5'), await seat('T6')];
      const paid = await table.addFired();
      const leaving = [await table.addDraft(), await undecided.addDraft()];
      await rpc('complete_pos_external_card_payment', { p_tab_id: paid, p_staff_id, p_is_test: false });

      for (const [place, { at, save }] of [table, undecided].entries()) {
        const p_tab_id = leaving[place]!;
        const ticket = { p_restaurant_id: restaurantId, p_tab_id };
        await {
          voided: () => rpc('void_pos_draft_tab', { ...ticket, p_staff_id }),
          moved: () => rpc('move_pos_session_ticket', { ...at, p_tab_id, p_table_id: tableId('T6') }),
          'made a takeaway': () =>
            rpc('change_pos_tab_order_type', { ...ticket, p_fulfillment_type: 'to_go' }),
          async declined() {
            await fireTab(restaurant, register, p_tab_id);
            await sql(`update orders set status = 'declined' where pos_tab_id = $1`, [p_tab_id]);
          },
          async 'emptied and left'() {
            await rpc('claim_pos_tab_edit', { p_tab_id });
            await save(p_tab_id, []);
            expect(await seatedTables(restaurant)).toHaveLength(3 - place);
            await rpc('release_pos_tab_edit', { p_tab_id });
          },
        }[fate]();
      }
      expect(await seatedTables(restaurant)).toEqual(['T5', 'T6']);
    },
  );

  it('outlives the payment of its whole bill while another till has a new ticket open', async () => {
    const { table, rpc, restaurant, register, cashPayment } = await dining();
    const other = restaurant.anotherDevice();
    await table.addFired();
    const [taken, idle] = [await table.addDraft([]), await table.addDraft([])];
    await other.rpc('claim_pos_tab_edit', { p_tab_id: taken });
    const late = await cashPayment(2000);
    await table.pay();
    expect(await seatedTables(restaurant)).toEqual(['T4']);
    await expect(rpc('complete_pos_table_payment', late)).rejects.toThrow('Do not charge it again.');

    await saveLines(other, { id: taken, staffId: register.staffId }, [sampleLine('Coffee', 300)]);
    await rpc('claim_pos_tab_edit', { p_tab_id: idle });
    expect(await table.pay()).toMatchObject({ total: 300 });
    expect(await seatedTables(restaurant)).toEqual([]);
  });

  it('ends with its last unpaid ticket, though guests who had paid a part were joined by others', async () => {
    const { table, seat, rpc, register, restaurant, tableId } = await dining();
    const { staffId: p_staff_id, at } = register;
    const drafts = [await (await seat('T5')).addDraft(), await table.addDraft()];
    const payment = { p_tab_id: await table.addFired(), p_staff_id, p_is_test: false };
    await rpc('complete_pos_external_card_payment', payment);
    const p_table_ids = ['T4', 'T5'].map(tableId);
    await rpc('join_pos_tables', { ...at, p_staff_id, p_request_id: randomUUID(), p_table_ids });
    for (const p_tab_id of drafts)
      await rpc('void_pos_draft_tab', { p_restaurant_id: restaurant.restaurantId, p_tab_id, p_staff_id });
    expect(await seatedTables(restaurant)).toEqual([]);
  });

  it('ends, once paid, a minute after the till that had an empty ticket there was last heard', async () => {
    const { table, rpc, register, restaurant, restaurantId, advanceClock } = await dining();
    const p_tab_id = await table.addFired();
    await restaurant.anotherDevice().rpc('claim_pos_tab_edit', { p_tab_id: await table.addDraft([]) });
    await rpc('complete_pos_external_card_payment', {
      p_tab_id,
      p_staff_id: register.staffId,
      p_is_test: false,
    });
    const ask = () =>
      rpc('process_pos_ticket_fires', { p_restaurant_id: restaurantId, p_device_key: randomUUID() });
    await ask();
    expect(await seatedTables(restaurant)).toEqual(['T4']);
    await advanceClock(60_000);
    await ask();
    expect(await seatedTables(restaurant)).toEqual([]);
  });

  // Only a database server runs the two at the same time.
  it('ends when two tills pay its last two tickets at once', async () => {
    const { seat, register, restaurant } = await dining();
    const tills = [restaurant, restaurant.anotherDevice()];
    for (let round = 0; round < 10; round += 1) {
      const { addFired } = await seat('T5');
      const tickets = [await addFired(), await addFired()];
      const payment = { p_staff_id: register.staffId, p_is_test: false };
      await Promise.all(
        tills.map(({ rpc }, till) =>
          rpc('complete_pos_external_card_payment', { ...payment, p_tab_id: tickets[till] }),
        ),
      );
      expect(await seatedTables(restaurant)).toEqual(['T4']);
    }
  });

  it('opens one ticket for a request, and unfires it into the same tab until the kitchen starts', async () => {
    const { rpc, sql, register, byStaff, restaurant, column, restaurantId } = await dining();
    const request = { ...register.at, ...byStaff, p_request_id: randomUUID() };
    const tab = await rpc<{ id: string }>('open_pos_session_ticket', request);
    expect(tab).toMatchObject({
      display_name: 'T4',
      session_ticket_number: 1,
      ticket_count: 1,
      guest_count: 2,
    });
    expect(await rpc('open_pos_session_ticket', request)).toEqual(tab);
    await expect(rpc('open_pos_session_ticket', { ...request, p_session_id: randomUUID() })).rejects.toThrow(
      'another',
    );

    const unfire = (p_order_id: string) =>
      rpc('unfire_pos_ticket', { p_restaurant_id: restaurantId, p_staff_id: register.staffId, p_order_id });
    const orderId = () => sql.value<string>('select id from orders where pos_tab_id = $1', [tab.id]);
    await sql.insert('tab_items', [
      { restaurant_id: restaurantId, tab_id: tab.id, position: 0, configuration: sampleLine('Soup', 650) },
    ]);
    await fireTab(restaurant, register, tab.id);
    const fired = await orderId();
    await sql('update table_sessions set guest_count = 5 where id = $1', [byStaff.p_session_id]);
    expect(await unfire(fired)).toMatchObject({
      id: tab.id,
      status: 'open',
      fire_scheduled_at: null,
      guest_count: 5,
    });
    await fireTab(restaurant, register, tab.id);
    await unfire(fired);
    expect(await column('status', 'orders', 'order_number')).toEqual(['declined', 'accepted']);

    for (const snapshot of [undefined, {}]) {
      await unfire(await orderId());
      await fireTab(restaurant, register, tab.id, { snapshot });
    }
    // The kitchen has had a ticket on paper.
    expect(await unfire(await orderId())).toMatchObject({ may_have_ticket: true });
    await fireTab(restaurant, register, tab.id);

    await sql('update orders set kds_revision = 1 where pos_tab_id = $1', [tab.id]);
    await expect(unfire(await orderId())).rejects.toThrow('already started');
  });

  it('takes in the tickets and guests of the tables joined to it', async () => {
    const { table, seat, rpc, register, tableId, column, restaurant } = await dining();
    await table.addDraft();
    await (await seat('T10', 2)).addFired();
    const p_table_ids = ['T10', 'T4', 'T5'].map(tableId);
    const request = { ...register.at, p_staff_id: register.staffId, p_request_id: randomUUID(), p_table_ids };
    const joined = await rpc('join_pos_tables', request);
    expect(joined).toMatchObject({ id: table.id, guest_count: 4 });
    expect(await rpc('join_pos_tables', request)).toEqual(joined);
    expect(await seatedTables(restaurant)).toEqual(['T4/T5/T10']);
    expect(await column(`fulfillment_snapshot -> 'ticket_title'`, 'orders', 'id')).toEqual(['T4/T5/T10 #2']);
    expect(await column('ticket_count', 'tabs', 'session_ticket_number')).toMatchObject({ 0: 2 });
  });

  it('says on each ticket and bill which room its table is in, if another room has one of that name', async () => {
    const { seat, sql, tableId, column } = await dining();
    await sql(`update restaurant_tables set name = 't1' where id = $1`, [tableId('P1')]);
    for (const name of ['T1', 'P1', 'T2']) await (await seat(name)).addFired();
    const titles = ['T1 Dining room #1', 't1 Terrace #1', 'T2 #1'];
    expect(await column(`fulfillment_snapshot -> 'ticket_title'`, 'orders', 'order_number')).toEqual(titles);
    const names = titles.map((title) => title.slice(0, -3));
    expect(await column('display_name', 'tabs', 'tab_number')).toEqual(names);
    // Bills go by the session's name where it has one, and else by the table's.
    expect(await column('display_name', 'table_sessions', 'started_at')).toEqual(
      expect.arrayContaining(names.slice(0, 2)),
    );
  });

  it('takes no booking onto a table that is booked, by joining or by separating', async () => {
    const { seat, rpc, sql, register, tableId, column, restaurantId } = await dining();
    const book = (guest: string, table: string, status: string, inMinutes: number) =>
      sql.value<string>(
        `insert into restaurant_reservations (restaurant_id, guest_name, table_id, status, party_size, date, time)
         select $1, $2, $3, $4, 2, start::date, start::time
         from (select private.local_now($1) + make_interval(mins => $5)) as booked(start) returning id`,
        [restaurantId, guest, tableId(table), status, inMinutes],
      );
    await book('Ada', 'T4', 'confirmed', 60);
    const booked = await seat('T5');
    const bookingId = await book('Ben', 'T5', 'seated', 0);
    await sql('update table_sessions set reservation_id = $2 where id = $1', [booked.id, bookingId]);

    const request = { ...register.at, p_staff_id: register.staffId, p_request_id: randomUUID() };
    await rpc('join_pos_tables', { ...request, p_table_ids: ['T4', 'T5'].map(tableId) });
    expect(await column('table_name', 'restaurant_reservations', 'guest_name')).toEqual(['T4', 'T5']);
    const separateAt = (name: string) =>
      rpc('separate_pos_tables', { ...booked.at, p_table_id: tableId(name) });
    await expect(separateAt('T4')).rejects.toThrow('conflicting reservation');
    expect(await separateAt('T5')).toMatchObject({ guest_count: 4, joined_table_ids: [] });
  });

  it('refuses a move in the words that the app knows', async () => {
    const { seat, rpc, sql, tableId, restaurantId } = await dining();
    const party = await seat('T1', 4);
    const tabId = await party.addDraft();
    await sql(
      `insert into restaurant_reservations (restaurant_id, table_id, guest_name, party_size, status, date, time, duration_minutes)
       select $1, $2, 'Ada', 2, 'confirmed', now::date, date_trunc('minute', now)::time, 90 from private.local_now($1) now`,
      [restaurantId, tableId('T5')],
    );
    const moveTo = (name: string) => ({ ...party.at, p_table_id: tableId(name) });
    for (const [name, refusal] of Object.entries({
      T4: 'This table already has seated guests.',
      T5: 'This table has a conflicting reservation.',
      T9: 'This table does not have enough seats.',
    })) {
      await expect(rpc('move_pos_table_session', moveTo(name))).rejects.toThrow(refusal);
    }
    await expect(rpc('move_pos_session_ticket', { ...moveTo('T2'), p_tab_id: tabId })).rejects.toThrow(
      'Seat guests at the destination table before moving a ticket.',
    );
  });
});

it('does not call a QR table paid while it has an unfired ticket', async () => {
  const { control, rpc, restaurantId, table } = await dining();
  const guests = () => rpc('get_pos_qr_table_guests', { p_restaurant_id: restaurantId });
  await control('order-by-qr', { table: 'T4', paid: true });
  expect(await guests()).toMatchObject([{ payment_status: 'Paid' }]);
  await table.addDraft();
  expect(await guests()).toMatchObject([{ payment_status: 'Part paid' }]);
});

it('takes guests who ordered by QR along with their ticket, so that a till names the table where it is', async () => {
  const { control, rpc, restaurantId, table, seat, tableId } = await dining();
  const other = await seat('T5');
  const guests = () =>
    rpc<{ tab_ids: string[] }[]>('get_pos_qr_table_guests', { p_restaurant_id: restaurantId });
  await control('order-by-qr', { table: 'T4' });
  const tab_ids = (await guests())[0]!.tab_ids;
  await rpc('move_pos_session_ticket', { ...table.at, p_tab_id: tab_ids[0], p_table_id: tableId('T5') });
  expect(await guests()).toMatchObject([{ session_id: other.id, tab_ids }]);
});
