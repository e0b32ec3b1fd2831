/*
 * Plays staff operations against a restaurant made in the local backend, then checks the service
 * state, the last notice and the tables seated there. Every test builds a floor of its own with
 * `busyFloor` and acts through the service. It then polls `busy` or the selection, because a tap
 * that sends something returns no promise. The table of operations covers retries after failures;
 * the tests after it cover answers that arrive once staff have moved on.
 */
import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { openSampleTab } from '@local-backend/testing/sampleTab';
import { seatedTables, seatTable } from '@local-backend/testing/seatedTables';
import { expect, it } from 'vitest';
import { signedInDevice } from '@/session/testing/signedInDevice';
import type { Tab } from '@/tabs/model/tab';
import type { TableSession } from '../../model/tableSession';

/** T4 has paid all but one of its tickets, T5 and T6 are joined, and T7 is free. */
async function busyFloor() {
  const restaurant = await createRestaurant({ only: ['team', 'floor'] });
  const { restaurantId, rpc, sql } = restaurant;
  const tables = restaurant.seeded.floor.tableIds as Record<string, string>;
  const device = await signedInDevice(restaurant);
  const { registerId, staffId } = device.register;
  const single = await seatTable(restaurant, device.register, 'T4');
  const joined = await seatTable(restaurant, device.register, 'T5');
  const { id } = await openSampleTab(restaurant, device.register);
  const quickTab = { id, guestCount: 2, displayName: 'Takeaway #1' } as Tab;
  // The draft is added before this payment goes through, because paying ends a session and T4 must
  // still be seated when a test begins.
  const payment = { p_tab_id: await single.addFired(), p_staff_id: staffId, p_is_test: false };
  const ticketId = await single.addDraft();
  await joined.addDraft();
  await rpc('complete_pos_external_card_payment', payment);
  await sql(`update table_sessions set joined_table_ids = $2, display_name = 'T5/T6' where id = $1`, [
    joined.id,
    [tables.T6],
  ]);

  // The stores and the service come from the same import, so the notices, the draft and the screen
  // that a test reads are the ones the service writes.
  const app = await device.startUnlocked(async () => ({
    ...(await import('@/tabs/data/handOffs')),
    ...(await import('@/session/data/navigation')),
    ...(await import('@/floor/data/plan/floorPlan')),
    ...(await import('@/ui/notices/showNotices')),
    ...(await import('../tableSessionApi')),
    ...(await import('./tableService')),
  }));
  const plan = app.createFloorPlan(restaurantId);
  // Read once, and `refresh` does nothing, so during a retry the service still sees the sessions
  // as they were before the first press.
  const sessions: TableSession[] = await app.loadTableSessions(restaurantId);
  const service = app.createTableService({
    plan,
    registerId,
    staffId,
    sessions: () => sessions,
    refresh() {},
  });
  plan.start();
  // Until the plan has loaded, the service finds no tables, and a tap would count as one on the
  // bare floor.
  await expect.poll(() => plan.store.get().loading, { timeout: 10_000 }).toBe(false);
  return {
    ...{
      app,
      device,
      restaurant,
      service,
      sessions,
      single,
      ticketId,
      quickTab,
      tables,
    },
    tap: (table: string) => service.selectServiceTable(tables[table] as string),
  };
}

type Floor = Awaited<ReturnType<typeof busyFloor>>;

it.each([
  {
    operation: 'join_pos_tables',
    // Runs once, before the first press: a second `startJoin` would draw another request id, and
    // the retry would no longer be the same join. Tapping T5 brings T6 along, so three tables are
    // chosen.
    begin({ service, tap }: Floor) {
      service.startJoin();
      for (const table of ['T4', 'T5']) tap(table);
    },
    press: ({ service }: Floor) => service.confirmJoin(),
    seated: ['T4/T5/T6'],
  },
  {
    operation: 'separate_pos_tables',
    // The tap comes first, since `beginSeparation` works on the table selected in the plan. The
    // draft at T5 makes it ask which table keeps the tickets.
    begin({ service, tap }: Floor) {
      tap('T5');
      return service.beginSeparation();
    },
    press: ({ service, tables }: Floor) => service.chooseSeparationTable(tables.T6 as string),
    seated: ['T4', 'T6'],
  },
  {
    operation: 'move_pos_table_session',
    press({ service, single, tap }: Floor) {
      service.startMove(single.id);
      tap('T7');
    },
    seated: ['T5/T6', 'T7'],
  },
  {
    operation: 'move_pos_session_ticket',
    // Only the draft moves. What is left at T4 has been paid, so T4 is not among the tables
    // expected to be seated.
    press({ service, single, ticketId, tap }: Floor) {
      service.startMove(single.id, ticketId);
      tap('T5');
    },
    seated: ['T5/T6'],
  },
  {
    operation: 'assign_pos_quick_tab_table',
    press({ service, quickTab, tap }: Floor) {
      service.startSeating(quickTab);
      tap('T7');
    },
    seated: ['T4', 'T5/T6', 'T7'],
  },
])(
  '$operation can be pressed again after an outage and a lost answer',
  async ({ operation, begin, press, seated }) => {
    const floor = await busyFloor();
    const { app, device, service, restaurant } = floor;
    app.showScreen('restaurant-floor');
    await begin?.(floor);
    const outcomeOfPress = async () => {
      await press(floor);
      await expect.poll(() => service.store.get().busy).toBe(false);
      return app.noticeStore.get().at(-1)?.kind;
    };
    device.online.set(false);
    expect(await outcomeOfPress()).toBe('error');
    device.online.set(true);
    // The press before this failed offline. Now only the answer is lost, so the third press
    // repeats a change that the backend already has, and must still succeed.
    device.loseNextAnswer(operation);
    expect(await outcomeOfPress()).toBe('error');
    expect(await outcomeOfPress()).toBe('success');
    expect(service.store.get()).toMatchObject({ selection: null, separation: null });
    expect(await seatedTables(restaurant)).toEqual(seated);
  },
);

it.each([
  { staff: 'waited', screen: 'restaurant' },
  { staff: 'turned to something else', screen: 'restaurant-floor' },
])(
  'a quick tab that has got its table comes up on the order screen if staff $staff: $screen',
  async (each) => {
    const { app, service, quickTab, tap } = await busyFloor();
    app.showScreen('restaurant-floor');
    service.startSeating(quickTab);
    tap('T7');
    // Nothing is awaited between the tap and this line, so the selection is gone before an answer
    // can arrive.
    if (each.staff !== 'waited') service.endSelection();
    await expect.poll(() => service.store.get()).toMatchObject({ busy: false, selection: null });
    expect(app.draftToOpen.get()?.tab?.id).toBe(each.staff === 'waited' ? quickTab.id : undefined);
    expect(app.navigation.get().screen).toBe(each.screen);
  },
);

it('a quick tab that is seated late calls nobody away from the choice of a table for the next', async () => {
  const { app, service, quickTab, tap } = await busyFloor();
  app.showScreen('restaurant-floor');
  service.startSeating(quickTab);
  tap('T7');
  // Replaces the selection while the first seating is still being sent; the late answer must leave
  // this one standing.
  service.startSeating({ ...quickTab, id: 'the next' });
  await expect.poll(() => service.store.get().busy).toBe(false);
  expect(service.store.get().selection).toMatchObject({ tab: { id: 'the next' } });
  expect(app.navigation.get().screen).toBe('restaurant-floor');
});

it('the next tap on a table opens it once staff have cancelled a move that is answered late', async () => {
  const { service, single, ticketId, tap, tables } = await busyFloor();
  tap('T4');
  service.startMove(single.id, ticketId);
  tap('T5');
  service.endSelection();
  await expect.poll(() => service.store.get().busy).toBe(false);
  expect(service.store.get()).toMatchObject({ selection: null, drawerTableId: tables.T4 });
});
