/*
 * Builds a simulated tablet for tests, with the print modules loaded and printers attached. The
 * printers go onto the device first, then the app starts through a loader that signs in and merges
 * the exports of the modules into one object, and last the wanted printers are set up through that
 * app. The helpers look up `till.app` at each call, so they go on working after a restart has
 * replaced it.
 */
import type { TestRestaurant } from '@local-backend/testing/createRestaurant';
import type { PrinterName } from '@/platform/simulator/printers/printerModels';
import type { PrinterSetUp } from '@/platform/simulator/printers/setUpPrinter';
import { testDevice } from '@/platform/testing/testDevice';
import { attachPrinters } from './attachPrinters';

async function loadPrinting(restaurant?: TestRestaurant) {
  // The session is set before the print modules are imported, so that they load with the
  // restaurant already signed in.
  if (restaurant)
    await (await import('@/backend/client')).getSupabaseClient().auth.setSession(restaurant.session);
  // All exports land in one object, so where two modules export the same name, the later one wins.
  return {
    ...(await import('@/backend/deviceId')),
    ...(await import('@/backend/testModeStore')),
    ...(await import('@/platform/simulator/printers/setUpPrinter')),
    ...(await import('@/ui/notices/showNotices')),
    ...(await import('../data/database/printDatabase')),
    ...(await import('../data/jobs/dueJobs')),
    ...(await import('../data/jobs/enqueue')),
    ...(await import('../data/jobs/jobActions')),
    ...(await import('../data/jobs/jobRows')),
    ...(await import('../data/orders/onlineReceiptRequest')),
    ...(await import('../data/orders/watchOnlineOrders')),
    ...(await import('../data/printDocuments')),
    ...(await import('../data/printers/openCashDrawer')),
    ...(await import('../data/printers/printerChecks')),
    ...(await import('../data/printers/printerRoles')),
    ...(await import('../data/printers/savedPrinterStore')),
    ...(await import('../data/savedPrints')),
    ...(await import('../data/sender/backgroundNotices')),
    ...(await import('../data/sender/sendJob')),
    ...(await import('../data/settings/receiptBranding')),
    ...(await import('../data/settings/receiptStyles')),
    ...(await import('../data/sync/printHousekeeping')),
    ...(await import('../data/sync/syncPrintErrors')),
    ...(await import('../data/sync/syncReceiptSettings')),
    ...(await import('../data/ticketPrintOutbox')),
  };
}

/** A tablet with the print engine running and the given printers set up. Without a restaurant it is at "here". */
export async function printingDevice(
  setUps: Partial<Record<PrinterName, PrinterSetUp>>,
  restaurant?: TestRestaurant,
) {
  // `sampleOrder` and `ticket` use "here" as well, so their documents fit this tablet as they are.
  // With a restaurant, a test has to give them its id.
  const id = restaurant?.restaurantId ?? 'here';
  const device = testDevice(restaurant?.url);
  const printers = attachPrinters(device);
  const start = () => device.start(() => loadPrinting(restaurant));
  const till = {
    id,
    device,
    printers,
    app: await start(),
    // Device and printers stay the same, and only the app is new. A test that kept the old `app`
    // in a variable has to read `till.app` again.
    async restart() {
      till.app = await start();
    },
    printed: (name?: PrinterName) => printers.printouts(name).map(({ text }) => text),
    /** Oldest job first. */
    states: async () => (await till.app.listJobs(id)).map(({ state }) => state).reverse(),
    query: async <Row>(sql: string) => (await till.app.printDatabase()).all<Row>(sql),
    /** What staff read, the oldest first. */
    notices: () => till.app.noticeStore.get().map(({ title, message }) => message ?? title),
    /** One pass over all that is stored. */
    async resume() {
      // Lines take turns, tickets before payments, and troubles are followed once, after the last
      // line.
      for (const line of till.app.printerLines) {
        await till.app.deliverSavedTicketPrints(id, line, () => false);
        await till.app.resumeQueuedPaymentPrints(id, line, () => false);
      }
      await till.app.followTroubles(id);
    },
    /** As if the jobs had been waiting for a minute more, or the clock had been set back since. */
    async rest(shift = '-1 minute') {
      // With the default shift, 19:05:09.000Z becomes 19:04:09.000Z in the same text format.
      // `shift` goes into the SQL as written, so it has to be an SQLite time modifier such as "+1
      // hour".
      const shifted = (column: string) => `${column} = strftime('%Y-%m-%dT%H:%M:%fZ', ${column}, '${shift}')`;
      const sql = `UPDATE print_jobs SET ${shifted('created_at')}, ${shifted('updated_at')}`;
      await (await till.app.printDatabase()).run(sql);
    },
  };
  for (const [name, setUp] of Object.entries(setUps))
    await till.app.setUpPrinter(printers, id, name as PrinterName, setUp);
  return till;
}
