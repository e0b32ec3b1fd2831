// Staff in a hurry: they never wait for what they have tapped.

import { button, press } from '@e2e/support/buttons';
import { itemCard, orderLine, orderPanel } from '@e2e/support/orders';
import { test as base } from '@e2e/support/test';
import type { ScreenLabel } from '@e2e/support/till';
import { openService } from '@e2e/tables/servicePage';
import { seatTable } from '@local-backend/testing/seatedTables';
import { expect } from '@playwright/test';

/** A few seconds, also on a busy machine. */
const SOON = { timeout: 10_000 };

interface Tables {
  /** From any screen to the ticket of a table. */
  openTicket(table: string): Promise<void>;
  /** The dishes of every ticket, as the backend has them. */
  storedDishes(): Promise<Record<string, string[]>>;
}

/** Guests sit at T1 and T4. Each table has a ticket with soup on it. */
const test = base.extend<{ tables: Tables }>({
  seed: { only: ['team', 'menu', 'floor'] },
  tables: async ({ till, restaurant }, use) => {
    for (const table of ['T1', 'T4']) await (await seatTable(restaurant, till.register, table)).addDraft();
    const { tapTables, ticket } = await openService(till, restaurant);
    await use({
      async openTicket(table) {
        await till.goTo('Restaurant');
        await tapTables(table);
        await press(ticket(`${table} #1`), 'Edit ticket');
      },
      storedDishes: () =>
        restaurant.sql.value(
          `select jsonb_object_agg(display_name, dishes) from (
             select display_name, jsonb_agg(configuration -> 'title' order by position) as dishes
             from tabs join tab_items on tab_id = tabs.id where tabs.restaurant_id = $1 group by tabs.id
           ) tickets`,
          [restaurant.restaurantId],
        ),
    });
  },
});

test('ten dishes, tapped at two tables in turn without a look at the panel, are on the order of their table', async ({
  till,
  tables,
}) => {
  const dishes = {
    T1: ['Calamari', 'Burrata', 'Scotch egg', 'King prawns', 'Crab on toast'],
    T4: ['Burrata', 'Marinated olives', 'Calamari', 'Soup of the day', 'Scotch egg'],
  };
  // The floor's answers stay quick, so that staff are away before the order has been read.
  await till.slowDown('pos_tab_draft', 600, 3_000, 1_500);
  for (let round = 0; round < 5; round++) {
    for (const table of ['T1', 'T4'] as const) {
      await tables.openTicket(table);
      await itemCard(till.page, dishes[table][round]!).tap();
    }
  }
  await expect.poll(tables.storedDishes).toEqual({ T1: ['Soup', ...dishes.T1], T4: ['Soup', ...dishes.T4] });
  await expect(button(till.page, 'Dismiss notification')).toBeHidden();
});

test('what is tapped during an outage of three seconds is stored soon after it, whichever screen is up', async ({
  till,
  tables,
  skipTime,
}) => {
  const { page } = till;
  async function expectTicket(title: string, dish: string) {
    await expect(orderPanel(page).getByText(title, { exact: true })).toBeVisible(SOON);
    await expect(orderLine(page, dish)).toBeVisible(SOON);
  }
  async function tapInOutage(dish: string, nextScreen: ScreenLabel) {
    await till.goOffline();
    await itemCard(page, dish).tap();
    await till.goTo(nextScreen);
    await skipTime(3_000);
    await till.goOnline();
  }

  await tables.openTicket('T1');
  await expectTicket('T1 #1', 'Soup');
  await tapInOutage('Calamari', 'Transactions');
  await expect.poll(tables.storedDishes, SOON).toEqual({ T1: ['Soup', 'Calamari'], T4: ['Soup'] });

  await tables.openTicket('T4');
  await expectTicket('T4 #1', 'Soup');
  await tapInOutage('Burrata', 'Restaurant');
  await tables.openTicket('T1');
  await expectTicket('T1 #1', 'Calamari');
  await expect.poll(tables.storedDishes, SOON).toEqual({ T1: ['Soup', 'Calamari'], T4: ['Soup', 'Burrata'] });
});

test('a dish tapped between an unlock and the next lock is on another till’s bill, though nobody has unlocked since', async ({
  till,
  newTill,
  restaurant,
  tables,
}) => {
  const { page } = till;
  const bar = await newTill({ name: 'Bar' });
  const { tapTables, payButton } = await openService(bar, restaurant);
  await tapTables('T4');
  await tables.openTicket('T4');
  await expect(orderLine(page, 'Soup')).toBeVisible();

  const endSlowness = await till.slowDown('pos_tab', 300, 800, 1_300, 2_500);
  const dishes = ['Calamari', 'Burrata', 'Scotch egg', 'King prawns', 'Crab on toast', 'Marinated olives'];
  for (const dish of dishes) {
    await till.lock();
    await till.unlock();
    await itemCard(page, dish).tap();
  }
  await till.lock();
  await expect.poll(tables.storedDishes).toEqual({ T1: ['Soup'], T4: ['Soup', ...dishes] });
  await expect(payButton).toHaveAccessibleName('Pay £54.50');

  await endSlowness();
  await till.unlock();
  await till.goOffline();
  await itemCard(page, 'Padrón peppers').tap();
  await till.lock();
  await till.goOnline();
  await expect(payButton).toHaveAccessibleName('Pay £60.50');
});
