import { createRestaurant } from '@backend/testing/createRestaurant';
import { fireTab } from '@backend/testing/fireTab';
import { openRegister } from '@backend/testing/openRegister';
import { seatTable } from '@backend/testing/seatedTables';
import { expect, it } from 'vitest';
import { signedInDevice } from '@/app/session/testing/signedInDevice';
import { CARD_TENDER } from '@/payments/data/posPayments';
import { withoutAdditions } from '@/payments/testing/withoutAdditions';
import { openDesk } from '../../testing/openDesk';

it.each([
  { other: 'is left alone', asked: 1150, left: [650] },
  { other: 'is held by another till', asked: 1150, left: [950] },
  { other: 'is voided', asked: 1150, left: [] },
  { other: 'is ahead of one on a timer', asked: 1150, left: [650] },
  { other: 'is on a backend that cannot be asked', asked: 850, left: [950] },
])(
  'asks $asked and records it when the ticket with the table’s charge $other',
  async ({ other, asked, left }) => {
    const columns = { service_charge_type: 'amount', service_charge_amount: 300 };
    const restaurant = await createRestaurant({ only: ['team', 'menu', 'floor'], columns });
    const { rpc, sql, restaurantId } = restaurant;
    const bar = await openRegister(restaurant, { name: 'Bar' });
    const own = { ...restaurant, ...restaurant.anotherDevice() };
    const device = await signedInDevice(own);
    const { desk, tap, whenEditable, getOpenDraftTabs, openHandedDraft, openCheckout, completePayment } =
      await openDesk(device, restaurant);
    const table = await seatTable(restaurant, bar, 'T4');
    const p_tab_id = await table.addDraft();
    const byStaff = { ...table.at, p_staff_id: bar.staffId };
    const { revision } = await rpc<{ revision: number }>('get_pos_table_checkout', table.at);
    await rpc('update_pos_table_summary', {
      ...byStaff,
      p_revision: revision,
      p_action: 'service_charge',
      p_value: true,
    });

    const ownId = await table.addDraft([]);
    await openHandedDraft(desk, (await getOpenDraftTabs(restaurantId)).find(({ id }) => id === ownId)!);
    await whenEditable();
    await tap('Calamari');
    if (other === 'is held by another till') await rpc('claim_pos_tab_edit', { p_tab_id });
    if (other === 'is voided')
      await rpc('void_pos_draft_tab', { p_restaurant_id: restaurantId, p_tab_id, p_staff_id: bar.staffId });
    if (other === 'is ahead of one on a timer') {
      await desk.flushTabDraft();
      await fireTab(own, bar, ownId, { inMs: 600_000 });
    }
    if (other === 'is on a backend that cannot be asked') {
      device.fetch = withoutAdditions;
      // Nor does such a backend move the charge, or insist on it.
      await sql(`update restaurants set service_charge_type = 'percentage' where id = $1`, [restaurantId]);
    }

    await openCheckout(desk);
    expect(desk.state.get()).toMatchObject({ error: '', checkoutQuote: expect.anything() });
    expect(desk.state.get().priced.totalAmountMinor).toBe(asked);
    expect(await completePayment(desk, CARD_TENDER)).toMatchObject({ chargeAmountMinor: asked });
    const unpaid = await sql(`select total_amount from tabs where restaurant_id = $1 and status = 'open'`, [
      restaurantId,
    ]);
    expect(unpaid.map((tab) => tab.total_amount)).toEqual(left);
  },
);

it('asks no guest for a total without a table charge that is new since the till read its menu', async () => {
  const restaurant = await createRestaurant({ only: ['team', 'menu', 'floor'] });
  const { sql, restaurantId } = restaurant;
  const device = await signedInDevice(restaurant);
  const app = await openDesk(device, restaurant);
  const { desk, tap, openCheckout } = app;
  const id = await (await seatTable(restaurant, device.register, 'T4')).addDraft([]);
  await app.openHandedDraft(desk, (await app.getOpenDraftTabs(restaurantId)).find((tab) => tab.id === id)!);
  await app.whenEditable();
  await tap('Calamari');
  const fixed = `update restaurants set service_charge_type = 'amount', service_charge_amount = 300 where id = $1`;
  await sql(fixed, [restaurantId]);

  await openCheckout(desk);
  expect(desk.state.get()).toMatchObject({
    error: expect.stringContaining('new total'),
    checkoutQuote: null,
  });
  desk.update({ menu: await app.fetchMenuSnapshot(restaurantId) });
  await openCheckout(desk);
  expect(await app.completePayment(desk, CARD_TENDER)).toMatchObject({ chargeAmountMinor: 1150 });
});
