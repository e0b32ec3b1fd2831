import type { TestRestaurant } from '@backend/testing/createRestaurant';
import { signedInDevice } from '@/app/session/testing/signedInDevice';
import { deferred } from '@/lib/deferred';
import { createListeners } from '@/lib/listeners';
import { openDesk } from '@/order/testing/openDesk';
import { attachPrinters } from '@/printing/testing/attachPrinters';
import { persist } from './clock';
import { shortLivedTokens } from './tokens';

const POWER_CUT = Symbol('power cut');

const loadRestOfApp = async () => ({
  ...(await import('@/kitchen/data/fires/ticketFireScheduler')),
  ...(await import('@/order/data/desk/printSnapshot')),
  ...(await import('@/order/data/lease/leaseCalls')),
  ...(await import('@/payments/data/checkouts/unsettledCheckouts')),
  ...(await import('@/payments/data/links/pendingLinks')),
  ...(await import('@/payments/data/paymentPrints')),
  ...(await import('@/payments/data/unpaidCheckout')),
  ...(await import('@/platform/simulator/printers/setUpPrinter')),
  ...(await import('@/printing/data/database/printDatabase')),
  ...(await import('@/printing/data/jobs/jobRows')),
  ...(await import('@/tables/data/bill/settleTablePayment')),
  ...(await import('@/tables/data/bill/tableBillApi')),
  ...(await import('@/tables/data/bill/tableCheckout')),
  ...(await import('@/tables/data/bill/tablePayment')),
  ...(await import('@/tables/data/seatingApi')),
  ...(await import('@/tables/data/sessionTicketApi')),
  ...(await import('@/transactions/data/reports/reportRequests')),
});

export type App = Awaited<ReturnType<typeof openDesk<Awaited<ReturnType<typeof loadRestOfApp>>>>>;
export type Till = Awaited<ReturnType<typeof setUpTill>>;

/** A tablet with two printers and its own tables, which is switched on whenever somebody needs it. */
export async function setUpTill(restaurant: TestRestaurant, name: string, tables: readonly string[] = []) {
  const { restaurantId } = restaurant;
  const { session, send } = await shortLivedTokens(restaurant);
  const device = await signedInDevice({ ...restaurant, session }, { name, deviceId: `pos-${name}` });
  device.fetch = send;
  const printers = attachPrinters(device);
  const powerCuts = createListeners();
  let app: App | null = null;
  let powerCut = deferred<typeof POWER_CUT>();

  async function switchOn(): Promise<App> {
    const started = await persist(`start ${name}`, () => openDesk(device, restaurant, loadRestOfApp));
    started.startTicketFireScheduler(restaurantId, new Map());
    started.watchUnansweredCheckouts(restaurantId);
    started.watchUnansweredTablePayments(restaurantId);
    started.watchPendingLinks(restaurantId);
    started.pendingLinks.subscribe(() =>
      started.desk.update({ awaitingPaymentIds: started.pendingLinks.get().tabIds }),
    );
    app = started;
    return started;
  }

  function cutPower() {
    if (!app) return;
    device.kill();
    app.stop();
    app = null;
    powerCuts.emit();
    powerCut.resolve(POWER_CUT);
    powerCut = deferred();
  }

  /** Does the work in the running app. After a power cut it restarts the app and does the work again. */
  async function use<Result>(work: (app: App) => Promise<Result>): Promise<Result> {
    for (;;) {
      const cut = powerCut.promise;
      const outcome = await Promise.race([work(app ?? (await switchOn())), cut]);
      if (outcome !== POWER_CUT) return outcome;
    }
  }

  await use(async ({ setUpPrinter }) => {
    await setUpPrinter(printers, restaurantId, 'kitchen', { roles: ['kitchen'] });
    await setUpPrinter(printers, restaurantId, 'counter', { roles: ['receipt'], automaticReceipts: true });
  });
  const isOn = () => app !== null;
  return { name, tables, restaurant, device, printers, use, cutPower, onPowerCut: powerCuts.add, isOn };
}
