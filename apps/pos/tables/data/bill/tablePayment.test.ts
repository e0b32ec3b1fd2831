import { createRestaurant } from '@backend/testing/createRestaurant';
import { sampleLine } from '@backend/testing/sampleTab';
import { seatedTables, seatTable } from '@backend/testing/seatedTables';
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';
import { signedInDevice } from '@/app/session/testing/signedInDevice';

const PATIENTLY = { timeout: 15_000, interval: 20 };

afterEach(() => void vi.unstubAllGlobals());

async function checkoutOfTable() {
  const restaurant = await createRestaurant({ only: ['team', 'floor'] });
  const device = await signedInDevice(restaurant);
  const table = await seatTable(restaurant, device.register, 'T4');
  const tabId = await table.addDraft();

  const network = { loses: null as 'request' | 'answer' | null, billReads: 0 };
  const send = fetch;
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    const calls = (name: string) => String(request[0]).endsWith(name);
    const lost = calls('complete_pos_table_payment') && network.loses;
    if (lost) network.loses = null;
    const response = lost === 'request' ? null : await send(...request);
    if (calls('get_pos_table_checkout')) network.billReads += 1;
    if (lost) throw new TypeError('Network request failed');
    return response;
  });

  async function start() {
    const app = await device.startUnlocked(async () => ({
      ...(await import('./tableCheckout')),
      ...(await import('./tablePayment')),
      ...(await import('./tablePaymentRecords')),
      ...(await import('./settleTablePayment')),
      ...(await import('@/app/session/data/sessionStore')),
      ...(await import('@/order/data/tabs/tabDraftWrites')),
      ...(await import('@/payments/data/posPayments')),
      prints: await import('@/payments/data/paymentPrints'),
    }));
    return {
      ...app,
      queued: vi.spyOn(app.prints, 'queuePaymentPrints').mockResolvedValue(),
      unattended: () => app.unattendedTablePayments(restaurant.restaurantId),
      watch: () => onTestFinished(app.watchUnansweredTablePayments(restaurant.restaurantId)),
    };
  }

  const app = await start();
  const { selectedRestaurant, activeStaff } = app.session.get();
  const paid = { restaurantId: restaurant.restaurantId, sessionId: table.id, tableName: 'T4' };
  const bill = await app.loadTableCheckout(
    { ...paid, restaurant: selectedRestaurant!, staff: activeStaff! },
    new AbortController().signal,
  );
  return { restaurant, table, tabId, network, device, start, app, payment: app.createTablePayment(bill) };
}

it('waits for a line that this device is still saving, and then refuses the bill without it', async () => {
  const { table, tabId, app, payment } = await checkoutOfTable();
  void app.queueTabEditRequest(async () => {
    await new Promise((resolve) => setTimeout(resolve, 100));
    await table.save(tabId, [sampleLine('Soup', 650), sampleLine('Coffee', 300)]);
  });
  await expect(payment.pay(app.CARD_TENDER)).rejects.toThrow('The table bill has changed.');
  payment.close();
  expect(await app.unattended()).toEqual([]);
});

it.each(['its checkout has closed', 'the app has restarted'])(
  'prints a payment whose answer was lost, once %s',
  async (ending) => {
    const { network, device, start, app, payment } = await checkoutOfTable();
    network.loses = 'request';
    await expect(payment.pay(app.cashTender(2000, 0))).rejects.toThrow();
    network.loses = 'answer';
    await expect(payment.pay(app.cashTender(1000, 0))).rejects.toThrow();
    await expect(payment.pay(app.CARD_TENDER)).rejects.toThrow('already been paid');
    expect(await app.unattended()).toEqual([]);

    const restarts = ending === 'the app has restarted';
    if (restarts) device.kill();
    else payment.close();
    const after = restarts ? await start() : app;
    after.watch();
    await expect.poll(after.unattended, PATIENTLY).toEqual([]);
    expect(after.queued.mock.calls).toMatchObject([
      [
        {
          cashReceivedAmountMinor: 1000,
          receiptPrint: { kind: 'receipt' },
          kitchenPrint: { kind: 'kitchen' },
        },
      ],
    ]);
  },
);

it('asks again for the tickets of a recovered payment when the connection drops before they are read', async () => {
  const { network, device, app, payment } = await checkoutOfTable();
  network.loses = 'answer';
  await expect(payment.pay(app.CARD_TENDER)).rejects.toThrow();
  payment.close();
  device.answersToLose.push('/api/pos/orders');
  app.watch();
  await expect.poll(app.unattended, PATIENTLY).toEqual([]);
  expect(app.queued.mock.calls).toMatchObject([[{ kitchenPrint: { kind: 'kitchen' } }]]);
});

it('leaves nothing to settle of a payment that was answered', async () => {
  const { app, payment } = await checkoutOfTable();
  await payment.pay(app.CARD_TENDER);
  payment.close();
  expect(await app.unattended()).toEqual([]);
});

it('never charges for a try that did not arrive', async () => {
  const { restaurant, network, app, payment } = await checkoutOfTable();
  network.loses = 'request';
  await expect(payment.pay(app.CARD_TENDER)).rejects.toThrow();
  payment.close();
  app.watch();
  // The checkout's own read, then two turns of the watch.
  await vi.waitUntil(() => network.billReads > 2, PATIENTLY);
  expect(await seatedTables(restaurant)).toEqual(['T4']);
});
