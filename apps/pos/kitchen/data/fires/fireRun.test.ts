import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { fireTab } from '@local-backend/testing/fireTab';
import { openRegister } from '@local-backend/testing/openRegister';
import { openSampleTab } from '@local-backend/testing/sampleTab';
import { expect, onTestFinished, test } from 'vitest';
import { printingDevice } from '@/printing/testing/printingDevice';
import { sampleOrder, ticket } from '@/printing/testing/sampleOrder';
import type { KitchenOrder } from '../../model/kitchenOrders';

const DEVICE_KEY = 'this-till';

async function firingTill(printers: Parameters<typeof printingDevice>[0]) {
  const restaurant = await createRestaurant({ only: ['team'] });
  const { restaurantId } = restaurant;
  const register = await openRegister(restaurant);
  const till = await printingDevice(printers, restaurant);
  till.device.keyValue.set('korvel.ticket-fire-device.v1', DEVICE_KEY);

  return Object.assign(till, {
    restaurant,
    async fire({ rush = false, snapshot = sampleOrder({ restaurantId }) } = {}) {
      const tab = await openSampleTab(restaurant, register);
      await fireTab(restaurant, register, tab.id, { rush, snapshot, deviceKey: DEVICE_KEY });
    },
    // Imported at each call, to get the modules of the app as it was last started.
    async run() {
      const run = { restaurantId, life: new AbortController().signal, startPrinting() {} };
      await (await import('./fireRun')).runTicketFires(run);
    },
    async work() {
      const { startTicketFireScheduler } = await import('./ticketFireScheduler');
      onTestFinished(startTicketFireScheduler(restaurantId));
    },
    owed: () => till.query('SELECT order_id FROM ticket_print_acknowledgements'),
    unacknowledged: () =>
      restaurant.sql(
        'select from private.ticket_fires where restaurant_id = $1 and print_acknowledged_at is null',
        [restaurantId],
      ),
  });
}

test('a ticket that cannot be stored is reported, and holds up no other', async () => {
  const till = await firingTill({ kitchen: { roles: ['kitchen'] } });
  await till.fire({ snapshot: sampleOrder({ restaurantId: 'elsewhere' }) });
  await till.fire({ rush: true });
  await till.run();
  await till.resume();

  expect(till.notices()).toEqual([expect.stringMatching(/^Ticket updates could not sync/)]);
  expect(till.printed()).toEqual([expect.stringMatching(/NOT PAID.*PRIORITY.*PRIORITY/s)]);
  expect(await till.unacknowledged()).toHaveLength(1);
});

test('a ticket handed over again after a restart is stored once, and cancelled when it is declined', async () => {
  const till = await firingTill({ kitchen: { roles: ['kitchen'] }, spare: { roles: ['kitchen'] } });
  const mend = till.device.failRequests('/ack_');
  await till.fire();
  await till.run();
  await till.restart();
  await till.run();
  expect([await till.states(), (await till.owed()).length]).toEqual([['queued', 'queued'], 1]);

  mend();
  await till.restaurant.sql("update orders set status = 'declined' where restaurant_id = $1", [till.id]);
  await till.run();
  await till.resume();
  expect([await till.states(), await till.owed(), till.notices()]).toEqual([
    ['cancelled', 'cancelled'],
    [],
    [],
  ]);
});

test.each(["status = 'declined'", "status = 'voided'", 'kds_completed_at = now()'])(
  'a ticket that waits for its printer is not printed once its order has %s',
  async (change) => {
    const till = await firingTill({ kitchen: { roles: ['kitchen'] } });
    till.printers.unplug('kitchen');
    await till.fire();
    await till.fire();
    await till.run();
    await till.resume();
    await till.restaurant.sql(
      `update orders set ${change} where id = (
       select order_id from private.ticket_fires where restaurant_id = $1 order by fire_at limit 1
     )`,
      [till.id],
    );
    till.printers.plugIn('kitchen', { permitted: true });
    await till.rest();
    await till.resume();
    expect([await till.states(), till.printed().length, till.notices()]).toEqual([
      ['cancelled', 'sent'],
      1,
      [],
    ]);
  },
);

test('what has waited overnight does not print in the morning, not even before the tablet is online', async () => {
  const till = await firingTill({ kitchen: { roles: ['kitchen'] } });
  till.printers.unplug('kitchen');
  await till.app.preparePaymentPrint(ticket('Nightcap', { restaurantId: till.id }));
  await expect.poll(till.states).toEqual(['blocked']);
  await till.rest('-25 hours');
  till.printers.plugIn('kitchen', { permitted: true });
  till.device.online.set(false);
  await till.resume();
  expect(await till.states()).toEqual(['blocked']);
  till.device.online.set(true);
  await till.rest();
  await till.resume();
  expect([await till.states(), till.printed(), till.notices()]).toEqual([['cancelled'], [], []]);
});

test('what was fired days ago, and waits at the backend for its tablet, is not printed on its return', async () => {
  const till = await firingTill({ kitchen: { roles: ['kitchen'] } });
  await till.fire();
  for (const change of [
    'private.ticket_fires set print_since = now()',
    "orders set placed_at = now() - interval '2 days'",
  ])
    await till.restaurant.sql(`update ${change} where restaurant_id = $1`, [till.id]);
  await till.run();
  await till.resume();
  expect([await till.states(), till.printed(), till.notices()]).toEqual([['cancelled'], [], []]);
});

test.each(['pos-fire', 'cash-kitchen', 'online', 'kds'])(
  'a waiting ticket (%s) that staff print from the display is not printed again by itself',
  async (family) => {
    const till = await firingTill({ kitchen: { roles: ['kitchen'] } });
    till.printers.unplug('kitchen');
    await till.fire();
    await till.run();
    await till.resume();
    const database = await till.app.printDatabase();
    await database.run("UPDATE print_jobs SET dedup_key = replace(dedup_key, 'pos-fire', ?)", [family]);
    const id = await till.restaurant.sql.value<string>('select id from orders where restaurant_id = $1', [
      till.id,
    ]);

    till.printers.plugIn('kitchen', { permitted: true });
    const { printKitchenTicket } = await import('../printKitchenTicket');
    await printKitchenTicket(till.id, { id, number: '1', raw: {} } as KitchenOrder, '');
    await till.rest();
    await till.resume();
    expect([till.printed().length, await till.states()]).toEqual([1, ['cancelled', 'sent']]);
  },
);

test.each(['preparePaymentPrint', 'printDocument'] as const)(
  'a ticket that staff print from the display while its printer is busy (%s) is not printed again by itself',
  async (print) => {
    const till = await firingTill({ kitchen: { roles: ['kitchen'] } });
    till.printers.set('kitchen', { fault: 'stall' });
    void till.app[print](ticket('Soup', { restaurantId: till.id }));
    await expect.poll(till.states).toEqual(['sending']);
    await till.fire();
    await till.run();
    await till.app.startNewTicketPrints(till.id);

    const id = await till.restaurant.sql.value<string>('select id from orders where restaurant_id = $1', [
      till.id,
    ]);
    const { printKitchenTicket } = await import('../printKitchenTicket');
    const byHand = printKitchenTicket(till.id, { id, number: '1', raw: {} } as KitchenOrder, '');
    await expect.poll(till.states).toEqual(['sending', 'queued', 'queued']);
    till.printers.set('kitchen', { fault: 'none' });
    await byHand;
    await expect.poll(till.states).toEqual(['sent', 'cancelled', 'sent']);
  },
);

test('a ticket that staff print from the display is not printed again by itself, though another printer is slow', async () => {
  const till = await firingTill({ kitchen: { roles: ['kitchen'] }, counter: { roles: ['kitchen'] } });
  till.printers.unplug('kitchen');
  await till.fire();
  await till.run();
  await till.resume();
  const id = await till.restaurant.sql.value<string>('select id from orders where restaurant_id = $1', [
    till.id,
  ]);

  till.printers.plugIn('kitchen', { permitted: true });
  till.printers.set('counter', { fault: 'stall' });
  const { printKitchenTicket } = await import('../printKitchenTicket');
  void printKitchenTicket(till.id, { id, number: '1', raw: {} } as KitchenOrder, '');
  await expect.poll(till.states).toEqual(['blocked', 'sent', 'sent', 'sending']);
  await till.resume();
  expect(till.printed('kitchen')).toHaveLength(1);
});

test('a waiting ticket that staff give to another printer is printed there, though that has its own copy', async () => {
  const till = await firingTill({ kitchen: { roles: ['kitchen'] }, counter: { roles: ['kitchen'] } });
  till.printers.unplug('kitchen');
  await till.fire();
  await till.run();
  await till.resume();
  const broken = (await till.app.savedPrinters(till.id)).find(({ name }) => name === 'Kitchen');
  await till.app.setPrinterRole(till.id, 'kitchen', broken!.profile, false);
  await till.app.reassignUnsentJob(till.id, 1);
  await till.resume();
  expect(till.printed('counter')).toHaveLength(2);
});

test.each(['mobile', 'counter'] as const)(
  'a printer that does not answer (%s) holds up no ticket on another',
  async (silent) => {
    const till = await firingTill({ [silent]: { roles: ['kitchen'] }, kitchen: { roles: ['kitchen'] } });
    till.printers.set(silent, { fault: 'stall' });
    await till.work();
    for (const tickets of [['2'], ['2', '4', '6']]) {
      await till.fire();
      if (tickets.length > 1) await till.fire();
      await till.run();
      const printed = () => till.printed('kitchen').map((text) => /Print job: (\d+)/.exec(text)?.[1]);
      await expect.poll(printed, { timeout: 10_000 }).toEqual(tickets);
    }
  },
);

test('the notice of a printer without paper goes once nothing waits for it, and comes back with the next ticket', async () => {
  const till = await firingTill({ kitchen: { roles: ['kitchen'] } });
  const OFFLINE = expect.stringMatching(/Nothing was printed/);
  await till.work();
  till.printers.set('kitchen', { paperOut: true });
  for (const _ of Array(3)) await till.fire();
  await till.run();
  await till.app.preparePaymentPrint(ticket('Soup', { restaurantId: till.id }));
  await expect.poll(till.states, { timeout: 10_000 }).toEqual(Array(4).fill('blocked'));
  expect(till.notices()).toEqual([OFFLINE]);
  await till.app.cancelFailedPrints(till.id);
  await expect.poll(till.notices, { timeout: 10_000 }).toEqual([]);

  await till.fire();
  await till.run();
  await expect.poll(till.notices, { timeout: 10_000 }).toEqual([OFFLINE]);
  till.printers.set('kitchen', { paperOut: false });
  await till.rest();
  await expect.poll(till.notices, { timeout: 10_000 }).toEqual([]);
  expect(till.printed('kitchen')).toHaveLength(1);
});

test('where no tablet has a kitchen printer tickets wait, with one notice, and print when there is one', async () => {
  const till = await firingTill({});
  await till.fire();
  await till.fire();
  await till.run();
  await till.run();
  expect([await till.states(), (await till.unacknowledged()).length]).toEqual([[], 2]);
  expect(till.notices()).toEqual([expect.stringContaining('Assign a kitchen printer in Settings')]);

  await till.app.setUpPrinter(till.printers, till.id, 'kitchen', { roles: ['kitchen'] });
  await till.run();
  await till.resume();
  expect([till.printed().length, await till.unacknowledged(), till.notices()]).toEqual([2, [], []]);
});

test('staff are told each time that the tablet with the kitchen printer keeps silent, and once that there is none', async () => {
  const till = await firingTill({});
  async function hearAfter(seconds: number) {
    const change = (set: string) =>
      till.restaurant.sql(`update orders set ${set} where restaurant_id = $1`, [till.id]);
    await till.fire();
    await change(`placed_at = placed_at - interval '${seconds} seconds'`);
    await till.run();
    const told = till.notices().length;
    await change('kds_completed_at = placed_at');
    await till.run();
    expect(till.notices()).toEqual([]);
    return told;
  }
  expect([await hearAfter(0), await hearAfter(0)]).toEqual([1, 0]);
  await till.restaurant.advanceClock(20_000);
  expect([await hearAfter(61), await hearAfter(61)]).toEqual([1, 1]);
});

test('a first kitchen printer gets no ticket that has waited for it for an hour, though the backend goes on offering it', async () => {
  const till = await firingTill({});
  const { sql } = till.restaurant;
  await till.fire();
  await sql('update private.ticket_fires set print_since = fire_at where restaurant_id = $1', [till.id]);
  await sql("update orders set placed_at = placed_at - interval '1 hour' where restaurant_id = $1", [
    till.id,
  ]);
  await till.run();
  await till.fire();
  await till.app.setUpPrinter(till.printers, till.id, 'kitchen', { roles: ['kitchen'] });
  await till.run();
  await till.resume();
  expect([await till.states(), await till.unacknowledged()]).toEqual([['sent'], []]);
});

test('a new kitchen printer is not handed the tickets of other days', async () => {
  const till = await firingTill({ kitchen: { roles: ['kitchen'] } });
  till.printers.unplug('kitchen');
  await till.fire();
  await till.run();
  await till.resume();
  await till.rest('-13 hours');
  await till.fire();
  await till.run();
  for (const printer of await till.app.savedPrinters(till.id))
    await till.app.removePrinterDevice(till.id, printer);
  await till.app.setUpPrinter(till.printers, till.id, 'counter', { roles: ['kitchen'] });
  await till.resume();
  expect([await till.states(), till.printed().length]).toEqual([['cancelled', 'sent'], 1]);
});
