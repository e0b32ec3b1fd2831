import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { seatTable } from '@local-backend/testing/seatedTables';
import { expect, it } from 'vitest';
import { signedInDevice } from '@/session/testing/signedInDevice';
import type { BillChange } from './tableBillApi';

const FREE: BillChange = {
  action: 'discount',
  value: { mode: 'foc', value: 0, excludeModifiers: false, amountMinor: 0 },
};
const BIRTHDAY: BillChange = { action: 'note', value: 'Birthday' };

/** Guests with one ticket, whose bill has been read. */
async function openBill() {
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
  await tickets.reload();
  await summary.load();
  return {
    guests,
    tickets,
    summary,
    notices: () => app.noticeStore.get(),
    bill: () => summary.store.get().bill?.entries.map(({ tab }) => tab.totalAmount),
  };
}

it('gives away no dish that another till has just added, and then shows it', async () => {
  const { guests, summary, notices, bill } = await openBill();
  await guests.addFired();
  await summary.save(FREE);
  expect(notices()).toMatchObject([{ title: 'Could not update table' }]);
  await expect.poll(bill).toEqual([650, 650]);
  await summary.save(FREE);
  expect(bill()).toEqual([0, 0]);
});

it('changes the bill of the tickets that staff see before it has been read again, and no other', async () => {
  const { guests, tickets, summary, notices, bill } = await openBill();
  await guests.addFired();
  await tickets.reload();
  await summary.save(FREE);
  expect(notices()).toEqual([]);
  expect(bill()).toEqual([0, 0]);

  await guests.addFired();
  await tickets.reload();
  await guests.addFired();
  await summary.save(FREE);
  expect(notices()).toMatchObject([{ title: 'Could not update table' }]);
  await expect.poll(bill).toEqual([0, 0, 650, 650]);

  await guests.addFired();
  await tickets.reload();
  await guests.change('note', 'Nut allergy');
  await summary.save(BIRTHDAY);
  await expect.poll(() => summary.store.get().bill?.note).toBe('Nut allergy');
});
