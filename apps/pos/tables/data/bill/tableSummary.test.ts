import { createRestaurant } from '@backend/testing/createRestaurant';
import { seatTable } from '@backend/testing/seatedTables';
import { expect, it } from 'vitest';
import { signedInDevice } from '@/app/session/testing/signedInDevice';
import type { BillChange } from './tableBillApi';

const FREE: BillChange = {
  action: 'discount',
  value: { mode: 'foc', value: 0, excludeModifiers: false, amountMinor: 0 },
};

it('gives away no dish that another till has just added, and then shows it', async () => {
  const restaurant = await createRestaurant({ only: ['team', 'floor'] });
  const device = await signedInDevice(restaurant);
  const app = await device.start(async () => ({
    ...(await import('../sessionTickets')),
    ...(await import('./tableSummary')),
    ...(await import('@/ui/notices/showNotices')),
  }));
  const guests = await seatTable(restaurant, device.register, 'T4');
  await guests.addFired();
  const tickets = app.createSessionTickets({
    restaurantId: restaurant.restaurantId,
    sessionId: guests.id,
  });
  const summary = app.createTableSummary(tickets, device.register.staffId);
  const bill = () => summary.store.get().bill?.entries.map(({ tab }) => tab.totalAmount);
  await summary.load();
  await guests.addFired();
  await summary.save(FREE);
  expect(app.noticeStore.get()).toMatchObject([{ title: 'Could not update table' }]);
  await expect.poll(bill).toEqual([650, 650]);
  await summary.save(FREE);
  expect(bill()).toEqual([0, 0]);
});
