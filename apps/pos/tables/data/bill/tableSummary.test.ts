import { createRestaurant } from '@backend/testing/createRestaurant';
import { seatTable } from '@backend/testing/seatedTables';
import { expect, it } from 'vitest';
import type { Restaurant } from '@/app/session/model/account';
import { signedInDevice } from '@/app/session/testing/signedInDevice';
import type { BillChange } from './tableBillApi';

const FREE: BillChange = {
  action: 'discount',
  value: { mode: 'foc', value: 0, excludeModifiers: false, amountMinor: 0 },
};
const BIRTHDAY: BillChange = { action: 'note', value: 'Birthday' };

/** Staff lock the till as soon as they have saved. `seat` opens the bill of new guests with one ticket. */
async function lockedTill() {
  const restaurant = await createRestaurant({ only: ['team', 'floor'] });
  const { restaurantId } = restaurant;
  const device = await signedInDevice(restaurant);
  const app = await device.start(async () => ({
    ...(await import('../sessionTickets')),
    ...(await import('./tableSummary')),
    ...(await import('@/app/session/data/sessionStore')),
    ...(await import('@/ui/notices/showNotices')),
  }));
  app.patchSession({ selectedRestaurant: { id: restaurantId } as Restaurant });
  async function seat(table: string) {
    const guests = await seatTable(restaurant, device.register, table);
    await guests.addFired();
    const tickets = app.createSessionTickets({ restaurantId, sessionId: guests.id });
    const summary = app.createTableSummary(tickets, device.register.staffId);
    await summary.load();
    return { guests, summary, bill: () => summary.store.get().bill! };
  }
  return { app, seat };
}

it.each([
  { change: FREE, meanwhile: 'dish', isMade: false },
  { change: BIRTHDAY, meanwhile: 'dish', isMade: true },
  { change: BIRTHDAY, meanwhile: 'note', isMade: false },
])(
  'a $change.action for a bill to which another till has since added a $meanwhile is made: $isMade',
  async (each) => {
    const { app, seat } = await lockedTill();
    const { guests, summary, bill } = await seat('T4');
    const seen = bill();
    if (each.meanwhile === 'dish') await guests.addFired();
    else await guests.change('note', 'Nut allergy');
    await summary.load();
    const current = bill();
    await summary.save(each.change, seen);
    expect(bill().revision !== current.revision).toBe(each.isMade);
    const refusal = { message: expect.stringMatching(/^The table bill has changed/) };
    expect(app.noticeStore.get()).toMatchObject(each.isMade ? [] : [refusal]);
  },
);
