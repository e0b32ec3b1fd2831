import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { placeOnlineOrder } from '@local-backend/testing/placeOnlineOrder';
import { describe, expect, it, onTestFinished } from 'vitest';
import { signedInDevice } from '@/session/testing/signedInDevice';
import type { AdjustmentPayment } from '../model/refunds/adjustments';

const TRANSACTIONS = '/api/pos/transactions';
const ADJUSTMENTS = '/api/payments/adjustments';

async function deviceWithOrder() {
  const restaurant = await createRestaurant({ only: ['menu'] });
  const device = await signedInDevice(restaurant);
  const order = await placeOnlineOrder(restaurant);
  const app = await device.start(async () => ({
    ...(await import('@/backend/testModeStore')),
    ...(await import('@/ui/notices/showNotices')),
    ...(await import('./list/transactionLists')),
    ...(await import('./refunds/refundForm')),
    ...(await import('./refunds/requestAdjustments')),
    ...(await import('./reports/reportDesk')),
  }));
  return { restaurant, id: restaurant.restaurantId, device, order, app };
}

describe('the lists', () => {
  async function openLists() {
    const world = await deviceWithOrder();
    const lists = world.app.createTransactionLists(world.id, null);
    const hide = lists.keepLoaded();
    onTestFinished(hide);
    onTestFinished(lists.followTestMode());
    const shown = () => lists.store.get().tabs[lists.store.get().tab];
    const loaded = () => expect.poll(() => shown().loading, { timeout: 10_000 }).toBe(false);
    await loaded();
    return { ...world, lists, hide, shown, loaded };
  }

  it('ask once for a burst of typing, and keep their rows through a refresh', async () => {
    const { device, lists, shown, loaded } = await openLists();
    const asked: unknown[] = [];
    device.onRequests('search=', (url) => asked.push(new URL(url).searchParams.get('search')));
    for (const search of ['1', '10', '100']) lists.filter({ search });
    expect(shown().rows).toEqual([]);
    await loaded();
    expect(asked).toEqual(['100']);

    const { rows } = shown();
    lists.reload();
    await loaded();
    expect(rows).toHaveLength(1);
    expect(shown().rows).toBe(rows);
  });

  it('do not pass for empty while the web API alone is out of reach', async () => {
    const { device, lists, shown, loaded } = await openLists();
    const recover = device.failRequests(TRANSACTIONS, Response.json({}, { status: 503 }));
    const searches = device.recordRequests('search=100');
    lists.filter({ search: '100' });
    await expect.poll(() => searches).toHaveLength(1);
    await loaded();
    expect(shown()).toMatchObject({ isUnreachable: true, rows: [] });
    recover();
    lists.reload();
    await loaded();
    expect(shown().rows).toHaveLength(1);
  });

  it('follow the server back from a page that does not exist', async () => {
    const { lists, shown, loaded } = await openLists();
    lists.goToPage(3);
    await loaded();
    expect(shown()).toMatchObject({ page: 0, rows: [{}] });
  });

  it('read a daily number that the web API leaves out from the order itself', async () => {
    const { device, lists, shown, loaded, order } = await openLists();
    const rows = shown().rows.map((row) => ({ ...row, order: { ...row.order, dailyOrderNumber: null } }));
    const page = { rows, total: 7, page: 0, statuses: [], paymentMethods: [], testMode: false };
    device.failRequests(TRANSACTIONS, Response.json(page));
    lists.reload();
    await loaded();
    expect(shown()).toMatchObject({ total: 7, rows: [{ order: { dailyOrderNumber: order.number } }] });
  });

  it('take rows as they come, and leave out only the one that cannot be drawn', async () => {
    const { device, lists, shown, loaded } = await openLists();
    const [row] = shown().rows;
    const { createdAt: _, ...undated } = {
      ...row!,
      id: 'undated',
      order: { ...row!.order, totalAmount: undefined },
    };
    const rows = [row, undated, { ...row, id: 'broken', order: null }];
    device.failRequests(TRANSACTIONS, Response.json({ rows, total: 3, page: 0 }));
    lists.reload();
    await loaded();
    expect(shown()).toMatchObject({ error: null, rows: [{ id: row!.id }, { id: 'undated' }] });
  });

  it('drop the other mode’s rows as soon as test mode is switched, even while hidden', async () => {
    const { restaurant, id, app, lists, hide, shown, loaded } = await openLists();
    await placeOnlineOrder(restaurant, { isTest: true });
    hide();
    await app.saveTestMode(id, true);
    expect(shown().rows).toEqual([]);
    onTestFinished(lists.keepLoaded());
    await loaded();
    expect(shown().rows).toMatchObject([{ isTest: true }]);
  });
});

describe('a refund form', () => {
  async function openForm() {
    const world = await deviceWithOrder();
    const { app, order, device } = world;
    const read = async () => (await app.requestAdjustments(order.orderId)).payments[0]!;
    async function formOf(pounds: string) {
      const form = app.createRefundForm(order.orderId, order.transactionId, 'GBP');
      await form.restore();
      form.pressKey(pounds);
      return form;
    }
    function refund(
      form: Awaited<ReturnType<typeof formOf>>,
      payment: AdjustmentPayment,
      reload = async () => {},
    ) {
      form.askToConfirm(payment);
      return form.submit(reload);
    }
    const storageKey = `korvel:pending-refund:${order.transactionId}`;
    return { ...world, read, formOf, refund, storageKey, isStored: () => device.keyValue.has(storageKey) };
  }

  it.each([
    [Response.json({ error: 'Busy.' }, { status: 503 }), true],
    [new Response('<h1>Blocked</h1>', { status: 403 }), true],
    [Response.json({ message: 'Slow down' }, { status: 429 }), true],
    [Response.json({ error: 'No.' }, { status: 409 }), false],
  ])('keeps its request unless the web API itself refuses it (%#)', async (response, kept) => {
    const { device, read, formOf, refund, isStored } = await openForm();
    const [payment, form] = [await read(), await formOf('5')];
    device.failRequests(ADJUSTMENTS, response);
    await refund(form, payment);
    expect([isStored(), form.store.get().pending !== null]).toEqual([kept, kept]);
    expect(form.store.get().amountText).toBe('5');
  });

  it.each([
    { end: 'unanswered', answer: undefined },
    { end: 'refused', answer: Response.json({ error: 'No.' }, { status: 409 }) },
    { end: 'made', answer: Response.json({}) },
  ])(
    'that was left while it asked tells staff unless the refund was made ($end)',
    async ({ end, answer }) => {
      const { app, device, read, formOf, refund } = await openForm();
      const [payment, form] = [await read(), await formOf('5')];
      device.failRequests(ADJUSTMENTS, answer);
      device.onRequests(ADJUSTMENTS, () => form.leave('W-1042'));
      await refund(form, payment);
      const notice = { title: 'Refund of £5.00 not confirmed', message: expect.stringContaining('W-1042') };
      expect(app.noticeStore.get()).toMatchObject(end === 'made' ? [] : [notice]);
    },
  );

  it('that is left with an unanswered request tells staff of it until it is answered', async () => {
    const { app, device, read, formOf, refund } = await openForm();
    const [payment, form] = [await read(), await formOf('5')];
    const letThrough = device.failRequests(ADJUSTMENTS);
    await refund(form, payment);
    letThrough();
    expect(app.noticeStore.get()).toEqual([]);
    form.leave('W-1042');
    expect(app.noticeStore.get()).toMatchObject([{ title: 'Refund of £5.00 not confirmed' }]);
    await (await formOf('')).submit(async () => {});
    expect(app.noticeStore.get()).toEqual([]);
  });

  it('refunds nothing if another device did while it asked, then goes on, and sends once for a double tap', async () => {
    const { read, formOf, refund } = await openForm();
    let payment = await read();
    const reload = async () => {
      payment = await read();
    };
    const form = await formOf('5');
    form.askToConfirm(payment);
    await refund(await formOf('3'), payment);
    // The panel reads the payment again every few seconds, also under an open question.
    await reload();
    await form.submit(reload);
    expect(form.store.get().message).toContain('Another refund');
    form.askToConfirm(payment);
    await Promise.all([form.submit(reload), form.submit(reload)]);
    expect(payment.refunds.map(({ amount }) => amount)).toEqual([300, 500]);
  });

  it('leaves a later request stored when a slow answer to an earlier one arrives', async () => {
    const { device, read, formOf, refund, storageKey, isStored } = await openForm();
    const [payment, form] = [await read(), await formOf('5')];
    device.beforeRequests(ADJUSTMENTS, () =>
      device.keyValue.set(storageKey, JSON.stringify({ requestId: 'later' })),
    );
    await refund(form, payment);
    expect([form.store.get().pending, isStored()]).toEqual([null, true]);
  });

  it('puts aside what it stored but cannot read, and can be used', async () => {
    const { device, formOf, storageKey } = await openForm();
    device.keyValue.set(storageKey, '{"requestId');
    expect((await formOf('5')).store.get()).toMatchObject({ restored: true, pending: null, amountText: '5' });
    expect(device.keyValue.get(`${storageKey}.unreadable`)).toBe('{"requestId');
  });
});

it('a report asked for again keeps its request id, until another kind is asked for, staff leave the reports or the mode is switched', async () => {
  const { id, device, app } = await deviceWithOrder();
  const requests = device.recordRequests('/reports') as { requestId: string }[];
  const desk = app.createReportDesk(id);
  onTestFinished(desk.attend());
  async function ask(kind: 'x' | 'z') {
    device.loseNextAnswer('/reports');
    await desk.generate(kind);
  }
  await ask('z');
  await ask('z');
  await ask('x');
  desk.clearReport();
  await ask('x');
  await app.saveTestMode(id, true);
  await desk.generate('x');
  const ids = requests.map(({ requestId }) => requestId);
  expect(ids.map((each) => ids.indexOf(each))).toEqual([0, 0, 2, 3, 4]);
  expect(desk.store.get().report?.is_test).toBe(true);
});

it('a closeout report that another register has confirmed meanwhile holds this one no longer', async () => {
  const restaurant = await createRestaurant({ only: ['team'] });
  const device = await signedInDevice(restaurant);
  const { session, patchSession, loadCloseoutReport } = await device.startUnlocked(async () => ({
    ...(await import('@/session/data/sessionStore')),
    ...(await import('./reports/reportRequests')),
  }));
  const { registerId } = device.register;
  patchSession({ heldStage: { stage: 'closeout_summary', registerId } });
  const report = loadCloseoutReport(restaurant.restaurantId, registerId, new AbortController().signal);
  await expect(report).rejects.toThrow('unavailable');
  await expect.poll(() => session.get().heldStage, { timeout: 10_000 }).toBeNull();
});
