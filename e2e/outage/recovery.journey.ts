import { openWorkspace } from '@e2e/reservations/workspacePage';
import { enterCode, enterEmail, heading, latestCode } from '@e2e/sign-in/steps';
import { press } from '@e2e/support/buttons';
import { addItems, expectSavedTotals } from '@e2e/support/orders';
import { JOURNEY_START, test } from '@e2e/support/test';
import { placeOnlineOrder } from '@local-backend/testing/placeOnlineOrder';
import { expect } from '@playwright/test';
import { expectInTime, LOADED_SCREENS } from './screens';

const SESSION_KEY = 'secure:sb-127-auth-token';

test('a token that runs out during an outage costs neither a booking nor an unlock', async ({
  restaurant,
  newTill,
  skipTime,
}) => {
  const session = { ...restaurant.session, expires_at: Date.parse(JOURNEY_START) / 1000 + 600 };
  const till = await newTill({ storage: { [SESSION_KEY]: JSON.stringify(session) } });
  const { press, lookUp, slot, row, stored } = await openWorkspace(till, restaurant);
  await till.goOffline();
  await slot('11:00').tap();
  await press('New reservation for 2026-06-12 at 11:00');
  await lookUp('44 7400 123401');
  await press('Save reservation');
  await expect(row('Noah Patel')).toBeVisible();
  await till.lock();
  for (const ms of [600_000, 30_000, 10_000]) await skipTime(ms);

  await till.goOnline();
  await till.unlock();
  await expect.poll(() => stored('Noah Patel', '11:00')).toMatchObject({ status: 'confirmed' });
});

test('an ended session leads to the sign-in, and an owner without a location can leave', async ({
  restaurant,
  newTill,
}) => {
  const session = { ...restaurant.session, access_token: 'from.another.backend', refresh_token: 'unknown' };
  const till = await newTill({ locked: true, storage: { [SESSION_KEY]: JSON.stringify(session) } });
  const { page } = till;
  await expect(page.getByText('This device’s session has ended.')).toBeVisible({ timeout: 60_000 });
  await enterEmail(page, restaurant.ownerEmail);
  await expect(heading(page, 'Enter your code')).toBeVisible();
  await enterCode(page, await latestCode(restaurant));
  await expect(heading(page, 'Front counter locked')).toBeVisible();

  const letThrough = await till.failRequests('setup_pos_owner_pin');
  await till.restart();
  await expect(page.getByRole('button', { name: 'Try again' })).toBeVisible();
  await expect(page.getByText('Use another account')).toBeVisible();
  await letThrough();

  const letIn = await till.failRequests('/api/pos-auth/context', {
    status: 403,
    json: { error: 'No access.' },
  });
  await till.restart();
  await expect(page.getByText('No access. Retrying automatically.')).toBeVisible();
  await expect(page.getByText('Use another account')).toBeVisible();
  await letIn();

  const context = await restaurant.api<object>('/api/pos-auth/context');
  await till.failRequests('/api/pos-auth/context', { json: { ...context, restaurants: [] } });
  await till.restart();
  await expect(page.getByText('No active locations found')).toBeVisible();
  await press(page, 'Use another account');
  await expect(heading(page, 'Restaurant sign in')).toBeVisible();
});

test('a new till comes up by itself, screen by screen, though every request fails the first time', async ({
  restaurant,
  newTill,
  skipTime,
}) => {
  test.slow();
  await placeOnlineOrder(restaurant);
  const seen = new Set(['/rest/v1/rpc/perform_pos_register_staff_action']);
  const till = await newTill({
    locked: true,
    beforeStart: ({ page }) =>
      page.route(/\/(rest\/v1|api)\//, (route) => {
        const { pathname, searchParams } = new URL(route.request().url());
        const kind = pathname + (searchParams.get('select') ?? '');
        if (seen.has(kind)) return route.fallback();
        seen.add(kind);
        return route.abort();
      }),
  });
  await expectInTime(heading(till.page, 'Front counter locked'), skipTime);
  await till.unlock();
  for (const [screen, loaded] of LOADED_SCREENS) {
    await till.goTo(screen);
    await test.step(screen, () => expectInTime(loaded(till.page), skipTime));
  }
});

for (const rubbish of ['{"half', '[1]']) {
  test(`a till works with ${rubbish} in place of all that it has stored`, async ({ restaurant, newTill }) => {
    const { restaurantId: id, seeded } = restaurant;
    await placeOnlineOrder(restaurant);
    const keys = [
      'korvel.appearance.v1',
      'korvel.online-printing-device.v1',
      'korvel.ticket-fire-device.v1',
      'korvel.transactions.today-only.v1',
      'secure:korvel.installation-reporting.v1',
      `korvel-pos-register:${id}`,
      `korvel.test-mode.v1.${id}`,
      `korvel.pending-link-payments.v1.${id}`,
      `korvel.given-up-links.v1.${id}`,
      `korvel.unsettled-checkouts.v1.${id}`,
      `korvel.unsettled-table-payments.v1.${id}`,
      `korvel-arrange-draft:v1:${id}`,
      `korvel-card-sizes:v1:${id}`,
      `korvel-item-palettes:v1:${id}`,
      `korvel-floor-rooms:v1:${id}`,
      `korvel-floor-draft:v1:${id}:${seeded.floor.rooms[0]!.id}:camera`,
      `korvel:reservation-weather:v1:${id}`,
      `korvel:reservations:last-experience:${id}`,
      `reservation-service:v1:${id}:service`,
    ];
    const till = await newTill({ storage: Object.fromEntries(keys.map((key) => [key, rubbish])) });
    const { page } = till;
    const dismiss = page.getByRole('button', { name: 'Dismiss notification' });
    await expect(dismiss.first()).toBeVisible();
    // Each brings up the next.
    await expect(async () => {
      if (await dismiss.count()) await dismiss.first().tap();
      await expect(dismiss).toHaveCount(0, { timeout: 1_000 });
    }).toPass();

    await addItems(page, 'Calamari');
    await expectSavedTotals(restaurant, [850]);
    for (const [screen, loaded] of LOADED_SCREENS) {
      await till.goTo(screen);
      await expect(loaded(page).first()).toBeVisible();
    }
  });
}
