import type { TestRestaurant } from '@local-backend/testing/createRestaurant';
import { deferred } from '@/lib/deferred';
import { createListeners } from '@/lib/listeners';
import { openDesk } from '@/order/testing/openDesk';
import { attachPrinters } from '@/printing/testing/attachPrinters';
import { signedInDevice } from '@/session/testing/signedInDevice';
import { persist } from './clock';
import { shortLivedTokens } from './tokens';

const INTERRUPTED = Symbol('interrupted');

const loadRestOfApp = async () => ({
  ...(await import('@/session/data/controlSums')),
  ...(await import('@/session/data/registerApi')),
  ...(await import('@/session/data/staffActions')),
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
  ...(await import('@/tables/data/bill/tableCheckout')),
  ...(await import('@/tables/data/bill/tablePayment')),
  ...(await import('@/tables/data/seatingApi')),
  ...(await import('@/tables/data/sessionTicketApi')),
  ...(await import('@/tables/data/tableSessionApi')),
  ...(await import('@/transactions/data/refunds/refundForm')),
  ...(await import('@/transactions/data/refunds/requestAdjustments')),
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
  /** Behind the PIN pad the app runs on. */
  let locked: App | null = null;
  let interruption = deferred<typeof INTERRUPTED>();

  function interrupt() {
    app = null;
    interruption.resolve(INTERRUPTED);
    interruption = deferred();
  }

  async function start(): Promise<App> {
    const started = await persist(`start ${name}`, () => openDesk(device, restaurant, loadRestOfApp));
    started.startTicketFireScheduler(restaurantId);
    started.watchUnansweredCheckouts(restaurantId);
    started.watchUnansweredTablePayments(restaurantId);
    started.watchPendingLinks(restaurantId);
    return started;
  }

  async function unlock(left: App): Promise<App> {
    return { ...left, ...(await persist(`unlock ${name}`, left.unlock)) };
  }

  async function switchOn(): Promise<App> {
    const left = locked;
    locked = null;
    app = await (left ? unlock(left) : start());
    return app;
  }

  function cutPower() {
    if (!app) return;
    device.kill();
    app.lock();
    powerCuts.emit();
    interrupt();
  }

  /** Whoever stood there can press nothing more. */
  function lock() {
    if (!app) return;
    locked = { ...app };
    app.lock();
    const noAnswer = () => new Promise(() => {});
    // What they have already set going still has the desk itself.
    const desk = { ...app.desk() };
    for (const controls of [app, desk])
      for (const [name, part] of Object.entries(controls))
        if (typeof part === 'function') Object.assign(controls, { [name]: noAnswer });
    app.desk = () => desk;
    interrupt();
  }

  /** Does the work in the running app. After a power cut or a lock, it starts or unlocks the app and does it again. */
  async function use<Result>(work: (app: App) => Promise<Result>): Promise<Result> {
    for (;;) {
      const interrupted = interruption.promise;
      const outcome = await Promise.race([work(app ?? (await switchOn())), interrupted]);
      if (outcome !== INTERRUPTED) return outcome;
    }
  }

  await use(async ({ setUpPrinter }) => {
    await setUpPrinter(printers, restaurantId, 'kitchen', { roles: ['kitchen'] });
    await setUpPrinter(printers, restaurantId, 'counter', { roles: ['receipt'], automaticReceipts: true });
  });
  const isOn = () => app !== null;
  return { name, tables, restaurant, device, printers, use, cutPower, lock, onPowerCut: powerCuts.add, isOn };
}
