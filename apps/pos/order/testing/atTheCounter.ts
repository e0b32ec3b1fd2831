import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { expect, vi } from 'vitest';
import { signedInDevice } from '@/session/testing/signedInDevice';
import { openDesk } from './openDesk';

export const NOW = { course: null, rush: false, print: false, scheduledFor: null };

/** An empty desk in a restaurant of its own. Calamari is £8.50, Burrata £9.00 and Marinated olives £4.00. */
export async function atTheCounter() {
  const restaurant = await createRestaurant({ only: ['team', 'menu'] });
  const device = await signedInDevice(restaurant);
  const app = await openDesk(device, restaurant);
  const saved = () =>
    restaurant.sql('select status, total_amount from tabs where restaurant_id = $1 order by tab_number', [
      restaurant.restaurantId,
    ]);
  const expectSaved = (...totals: number[]) =>
    vi.waitFor(async () => expect((await saved()).map((tab) => tab.total_amount)).toEqual(totals), 15_000);
  const orders = () =>
    restaurant.sql(
      `select customer_total_amount as total,
         array(select title_snapshot from order_items where order_id = orders.id order by position) as dishes
       from orders where restaurant_id = $1`,
      [restaurant.restaurantId],
    );
  /** Everything that staff are being told. */
  const told = () =>
    [app.state().error, ...app.noticeStore.get().flatMap(({ title, message }) => [title, message])].join(' ');
  return { ...app, restaurant, device, saved, expectSaved, orders, told };
}

/** A saved order of Calamari, whose lease this device holds. */
export async function withSavedOrder() {
  const counter = await atTheCounter();
  const { desks, desk, state, restaurant } = counter;
  await counter.tap('Calamari');
  await counter.whenEditable();
  await desk().flushTabDraft();
  const tab = state().order.tab!;
  const lapseLease = () => restaurant.sql('delete from pos_tab_edit_occupancy where tab_id = $1', [tab.id]);
  return {
    ...counter,
    tab,
    lapseLease,
    /** Makes it a table's ticket. */
    async seatAt(table: string) {
      const seat = `update tabs set fulfillment_type = 'dine_in', display_name = $2 where id = $1`;
      await restaurant.sql(seat, [tab.id, table]);
      desk().takeInTab(await counter.getPosTab(tab.id));
    },
    async leaveUntilLeaseLapses() {
      desks.surround({ isActive: false });
      await lapseLease();
    },
    /** Another device takes the lapsed lease and adds Burrata, for £17.50, or changes how many Calamari there are. */
    async addAtTheBar({ andLeave, calamari }: { andLeave: boolean; calamari?: number | undefined }) {
      await lapseLease();
      const bar = await openDesk(
        await signedInDevice(restaurant, { deviceId: 'bar', name: 'Bar' }),
        restaurant,
      );
      await bar.openTicket(tab);
      await bar.whenEditable();
      const lineId = bar.state().order.lines[0]!.id;
      if (calamari) bar.setTabItemQuantity(bar.desk(), lineId, calamari);
      else if (calamari === 0) bar.removeTabItem(bar.desk(), lineId);
      else await bar.tap('Burrata');
      await bar.whenEditable();
      await bar.desk().flushTabDraft();
      if (!andLeave) return;
      bar.lock();
      await bar.queueTabEditRequest(async () => undefined);
    },
  };
}
