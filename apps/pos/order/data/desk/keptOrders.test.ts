import { expect, it } from 'vitest';
import { withSavedOrder } from '../../testing/atTheCounter';
import { openDesk } from '../../testing/openDesk';

type Counter = Awaited<ReturnType<typeof withSavedOrder>>;

/** Unlocks the till as its own staff or a colleague, or starts it again after a power cut. */
async function goOn({ desk, stop, restaurant, device, unlockAgain }: Counter, how: string) {
  if (how !== 'a power cut') {
    stop();
    const { staff } = desk.till;
    return unlockAgain(how === 'a colleague' ? { ...staff, id: restaurant.seeded.team.server.id } : staff);
  }
  device.kill();
  return openDesk(device, restaurant);
}

const shown = ({ desk }: Pick<Counter, 'desk'>) => {
  const { tab, lines } = desk.state.get().order;
  return [tab?.tabNumber, ...lines.map(({ title }) => title)];
};

it.each([
  { next: 'the same waiter', order: [1, 'Calamari'] },
  { next: 'a power cut', order: [1, 'Calamari'] },
  { next: 'a colleague', order: [undefined] },
])('after $next, staff have their own order up, or none', async ({ next, order }) => {
  const counter = await withSavedOrder();
  const again = await goOn(counter, next);
  expect(shown(again)).toEqual(order);
  await again.tap('Burrata');
  await counter.expectSaved(...(next === 'a colleague' ? [850, 900] : [1750]));
});

it('has an empty screen up once the order was sent off, though others are open', async () => {
  const counter = await withSavedOrder();
  await counter.createOrder(counter.desk, 'to_go');
  await counter.whenEditable();
  await counter.tap('Burrata');
  await counter.fireTicket(counter.desk, { course: null, rush: false, print: false, scheduledFor: null });
  expect(shown(await goOn(counter, 'the same waiter'))).toEqual([undefined]);
});

it.each(['the same waiter', 'a power cut', 'a colleague'])(
  'saves a dish that was tapped in an outage, after %s',
  async (next) => {
    const counter = await withSavedOrder();
    counter.device.online.set(false);
    await counter.tap('Burrata');
    await expect(counter.desk.flushTabDraft()).rejects.toThrow();
    if (next === 'the same waiter') {
      const again = await goOn(counter, next);
      expect(shown(again)).toEqual([1, 'Calamari', 'Burrata']);
      counter.device.online.set(true);
    } else {
      counter.device.online.set(true);
      await goOn(counter, next);
    }
    await counter.expectSaved(1750);
  },
);

it.each([
  { next: 'the same waiter', told: '', total: 2150 },
  { next: 'a colleague', told: 'The last changes to Takeaway #1 could not be saved.', total: 1750 },
])('saves nothing over what another till has added since an outage: $next reads "$told"', async (row) => {
  const counter = await withSavedOrder();
  counter.device.online.set(false);
  await counter.tap('Marinated olives');
  await expect(counter.desk.flushTabDraft()).rejects.toThrow();
  counter.stop();
  await counter.addAtTheBar({ andLeave: true });
  counter.device.online.set(true);
  await goOn(counter, row.next);
  await counter.expectSaved(row.total);
  expect(counter.told()).toContain(row.told);
});

it.each(['the same waiter', 'a colleague', 'a power cut'])(
  'does not call a change lost that was still being saved, to $0 after a lock',
  async (next) => {
    const counter = await withSavedOrder();
    const { device, tap, desk } = counter;
    const save = device.holdNextAnswer('save_pos_tab_draft');
    await tap('Burrata');
    desk.flushTabDraft().catch(() => undefined);
    await save.held;
    setTimeout(save.release, 500);
    const again = await goOn(counter, next);
    await counter.expectSaved(1750);
    if (next !== 'a colleague') await again.whenEditable();
    expect(again.desk.state.get().isUnsaved).toBe(false);
    expect(counter.told().trim()).toBe('');
  },
);
