import { openFloor } from '@e2e/floor/floorPage';
import { openWorkspace } from '@e2e/reservations/workspacePage';
import { button, press } from '@e2e/support/buttons';
import { chooseAddress, modalButton, ringPhone, startOrderFor } from '@e2e/support/delivery';
import { bounceOn, centreOf, tapQuickly, touch } from '@e2e/support/fingers';
import { card, cards, openKitchen } from '@e2e/support/kitchen';
import { addItems, itemCard, orderLine, orderPanel, tapItem } from '@e2e/support/orders';
import { methodButton, openCharge, storedPayments } from '@e2e/support/payments';
import { test } from '@e2e/support/test';
import { pressDigits, type Till, userButton } from '@e2e/support/till';
import { openNewestPayment } from '@e2e/support/transactions';
import type { TestRestaurant } from '@local-backend/testing/createRestaurant';
import { placeOnlineOrder } from '@local-backend/testing/placeOnlineOrder';
import { openSampleTab, sampleLine } from '@local-backend/testing/sampleTab';
import { expect, type Locator, type Page } from '@playwright/test';

interface Slip {
  control: Locator;
  /** What one tap brings. */
  brings: Locator;
  /** For what a deliberate double press must not do either. */
  gapMs?: number;
  expectNothingElse(): Promise<unknown>;
}

const screenWithoutDialog = (page: Page) => page.locator('body:not(:has([aria-modal=true]))');

async function bookingAt(till: Till, restaurant: TestRestaurant, time: string, partySize: number) {
  const workspace = await openWorkspace(till, restaurant);
  const guest = await restaurant.sql.value<string>(
    `select guest_name from restaurant_reservations
     where restaurant_id = $1 and date = private.today($1) and time = $2 and party_size = $3`,
    [restaurant.restaurantId, time, partySize],
  );
  await workspace.slot(time).tap();
  await workspace.row(guest).tap();
  return { ...workspace, booking: () => workspace.stored(guest, time) };
}

const SLIPS: Record<string, (till: Till, restaurant: TestRestaurant) => Promise<Slip>> = {
  async '"Refund" sends no money'(till, restaurant) {
    const { page } = till;
    const tab = await openSampleTab(restaurant, till.register, [sampleLine('Wine', 2000)]);
    await restaurant.api('/api/pos/paylink', { tabId: tab.id, isTest: false, delivery: 'qr' });
    await restaurant.control('pay-link');
    await openNewestPayment(till);
    for (const name of ['Create refund', 'Refund amount 0 GBP', '5', 'Done']) await press(page, name);
    const sent = till.recordRequests('/api/payments/adjustments');
    return {
      control: button(page, 'Refund'),
      brings: button(page, 'Confirm refund'),
      expectNothingElse: async () => expect(sent).toEqual([]),
    };
  },

  async '"Collect" stops at the tip'({ page }, restaurant) {
    await openCharge(page, 'Calamari');
    await methodButton(page, 'Cash').tap();
    await pressDigits(page, '10');
    return {
      control: button(page, 'Collect'),
      brings: button(page, 'Done'),
      expectNothingElse: async () => expect(await storedPayments(restaurant)).toEqual([]),
    };
  },

  'the user button only locks': async ({ page }) => ({
    control: userButton(page),
    brings: button(page, 'Close Front counter'),
    gapMs: 400,
    expectNothingElse: () =>
      expect(page.getByRole('heading', { name: 'Front counter locked' })).toBeVisible(),
  }),

  async '"Void tab" spares the draft that moves up'(till, restaurant) {
    const { page } = till;
    await openKitchen(till);
    for (const title of ['Negroni', 'Spritz']) {
      await openSampleTab(restaurant, till.register, [sampleLine(title, 950)], {
        p_fulfillment_type: 'quick_tab',
      });
    }
    await press(page, 'Drafts');
    await expect(cards(page)).toHaveCount(2);
    const voidFirst = button(cards(page).first(), 'Void tab');
    await expect(voidFirst).toBeEnabled();
    return {
      control: voidFirst,
      brings: cards(page).first().filter({ hasText: 'Spritz' }),
      gapMs: 400,
      expectNothingElse: () => expect(button(cards(page), 'Void tab')).toBeEnabled(),
    };
  },

  async '"Accept order" completes nothing'(till, restaurant) {
    const { page } = till;
    await openKitchen(till);
    await placeOnlineOrder(restaurant);
    const sent = till.recordRequests('pos_kds_action');
    return {
      control: button(card(page, '#1'), 'Accept order 1'),
      brings: button(page, 'Mark all ready for order 1').and(page.locator(':not([aria-busy=true])')),
      expectNothingElse: async () => expect(sent).toHaveLength(1),
    };
  },

  async '"Confirm reservation" seats nobody'(till, restaurant) {
    const { button, booking } = await bookingAt(till, restaurant, '19:30', 5);
    const sent = till.recordRequests('/rpc/');
    return {
      control: button('Confirm reservation'),
      brings: button('Guest arrived'),
      async expectNothingElse() {
        await expect.poll(booking).toMatchObject({ status: 'confirmed', running_late: false });
        // A further slip would undo the seating.
        expect(JSON.stringify(sent)).not.toMatch(/seated|no-show|pending/);
      },
    };
  },

  async '"Guest arrived" is not undone'(till, restaurant) {
    const { button, booking } = await bookingAt(till, restaurant, '13:00', 4);
    return {
      control: button('Guest arrived'),
      brings: button('Undo arrival'),
      expectNothingElse: () => expect.poll(booking).toMatchObject({ status: 'seated' }),
    };
  },

  async 'the caller\'s "Delivery" stays open'({ page }, restaurant) {
    const caller = await ringPhone(page, restaurant.seeded.delivery.regular.phone);
    await expect(caller).toContainText(restaurant.seeded.delivery.regular.name);
    return {
      control: button(caller, 'Delivery'),
      brings: modalButton(page, 'Open delivery tab'),
      expectNothingElse: () => expect(modalButton(page, 'Open delivery tab')).toBeEnabled(),
    };
  },

  async '"Open delivery tab" adds no dish'({ page }) {
    await startOrderFor(page, 'Delivery', '+447700900456');
    await chooseAddress(page, '1 Lantern Row, London EC1R 9ZA');
    await page.getByRole('textbox', { name: 'Customer name' }).fill('Tom Reyes');
    await expect(modalButton(page, 'Open delivery tab')).toBeEnabled();
    return {
      control: modalButton(page, 'Open delivery tab'),
      brings: screenWithoutDialog(page),
      async expectNothingElse() {
        await expect(button(orderPanel(page), 'Edit delivery details')).toBeEnabled();
        await expect(orderPanel(page).getByText('This tab is empty')).toBeVisible();
      },
    };
  },

  async '"Delete item" adds no dish'({ page }) {
    await addItems(page, 'Calamari');
    await orderLine(page, 'Calamari').tap();
    const empty = orderPanel(page).getByText('This tab is empty');
    return {
      control: button(page, 'Delete item'),
      brings: empty,
      expectNothingElse: () => expect(empty).toBeVisible(),
    };
  },

  async '"Comp" opens no tab'({ page }) {
    await addItems(page, 'Calamari');
    await press(page, 'Void tab');
    return {
      control: button(page, 'Comp'),
      brings: screenWithoutDialog(page),
      expectNothingElse: () => expect(orderPanel(page).getByText('No active tab')).toBeVisible(),
    };
  },

  async "a burger's card ticks no topping"({ page, pressBack }) {
    await tapItem(page, 'Burgers', 'Classic burger');
    const editor = page.getByRole('dialog', { name: 'Add tweaks to Classic burger' });
    await expect(editor.getByRole('button', { name: /£12\.00$/ }).first()).toBeVisible();
    const untouched = await editor.textContent();
    await pressBack();
    return {
      control: itemCard(page, 'Classic burger'),
      brings: editor,
      expectNothingElse: () => expect(editor).toHaveText(untouched!),
    };
  },
};

for (const [outcome, prepare] of Object.entries(SLIPS)) {
  test(`under a finger that bounces, ${outcome}`, async ({ till, restaurant }) => {
    const { control, brings, gapMs, expectNothingElse } = await prepare(till, restaurant);
    await bounceOn(control, gapMs);
    await expect(brings).toBeVisible();
    await expectNothingElse();
  });
}

test('quick taps all count on a PIN pad, a card and a keypad, and on the way to another control', async ({
  newTill,
}) => {
  const { page, register } = await newTill({ locked: true });
  const tapAll = async (...controls: Locator[]) =>
    tapQuickly(page, 100, ...(await Promise.all(controls.map(centreOf))));
  const keys = (...names: string[]) => names.map((name) => button(page, name));

  await tapAll(...keys('9', '9', 'Delete last digit', 'Delete last digit', ...register.staff.pin));
  const calamari = itemCard(page, 'Calamari');
  await tapAll(calamari, calamari, calamari, itemCard(page, 'Burrata'));
  await expect(orderLine(page, 'Calamari')).toContainText('3x');
  await expect(orderLine(page, 'Burrata')).toBeVisible();

  await openCharge(page);
  await methodButton(page, 'Cash').tap();
  await tapAll(...keys('1', '1', '1', 'Collect'));
  await expect(button(page, 'Done')).toBeVisible();
});

test('a stepper that has turned into "Remove" removes nothing by a bounce', async ({ till: { page } }) => {
  await tapItem(page, 'Burgers', 'Classic burger');
  await press(page, 'Increase item quantity');
  await bounceOn(button(page, 'Decrease item quantity'));
  await expect(button(page, 'Remove item and close')).toBeVisible();
});

test('two fingers on a dish do not zoom the page', async ({ till: { page } }) => {
  const { x, y } = await centreOf(itemCard(page, 'Burrata'));
  const fingers = await touch(page, { x, y }, { x: x + 40, y });
  await fingers.moveTo([
    { x: x - 60, y },
    { x: x + 100, y },
  ]);
  await fingers.lift();
  expect(await page.evaluate(() => visualViewport?.scale)).toBe(1);
});

test('the floor takes touches again after a question has interrupted one', async ({ till, restaurant }) => {
  const floor = await openFloor(till, restaurant);
  await floor.button('Edit layout').tap();
  await expect(floor.button('Undo')).toBeVisible();
  const { x, y } = restaurant.seeded.floor.rooms[0]!.tables[0]!;
  const finger = await touch(till.page, await floor.onScreen([x, y]));
  await till.pressBack();
  await expect(modalButton(till.page, 'Cancel')).toBeVisible();
  await finger.lift();
  await modalButton(till.page, 'Cancel').tap();

  const remove = till.page.getByRole('button', { name: /^Delete/ });
  await expect(remove).toBeHidden();
  await floor.tap([x, y]);
  await expect(remove).toBeEnabled();
});
