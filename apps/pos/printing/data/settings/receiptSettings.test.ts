/*
 * Runs the printing app on a simulated till, with its own SQLite file and simulated printers, and
 * checks what survives migration, editing and loss of connection. Most steps go through the app's
 * own functions; results are then read from profiles, table rows, rendered HTML or printed output.
 * The logo test adds a local backend, so it can change the dashboard and count downloads.
 */
import { createRestaurant } from '@local-backend/testing/createRestaurant';
import Sqlite from 'better-sqlite3';
import { describe, expect, test, vi } from 'vitest';
import { profileOf } from '@/platform/simulator/printers/printerModels';
import { receiptDesignPresets } from '../../model/receipt/receiptDesign';
import { printingDevice } from '../../testing/printingDevice';
import { ticket } from '../../testing/sampleOrder';

/**
 * Recognised in the rendered HTML by its '1px dashed #000' line.
 */
const compact = receiptDesignPresets[1]!;

test('a file of the first version keeps its printers and its design', async () => {
  const till = await printingDevice({});
  // The old tables are written and the file closed before the first app call below, which
  // therefore meets an existing database.
  const old = new Sqlite(till.device.databasePath('korvel-printing.db'));
  old.exec(`CREATE TABLE printer_profiles (restaurant_id, role, profile, PRIMARY KEY (restaurant_id, role));
            CREATE TABLE receipt_designs (restaurant_id PRIMARY KEY, design);
            INSERT INTO receipt_designs VALUES ('here', '{"fontSize":30}');`);
  const insert = old.prepare("INSERT INTO printer_profiles VALUES ('here', ?, ?)");
  // The two roles hold different printers: an 80 mm one for receipts and a 58 mm one for the
  // kitchen.
  insert.run('receipt', JSON.stringify({ ...profileOf('counter'), autoPrint: true }));
  insert.run('kitchen', JSON.stringify({ ...profileOf('bar'), textSize: 'large' }));
  old.close();

  const { app, id } = till;
  expect(await app.getProfile(id, 'kitchen')).toMatchObject({ width: 58, autoPrint: true });
  // The stored `autoPrint: true` of the receipt role comes out false, while the kitchen comes out
  // true.
  expect(await app.getProfile(id, 'receipt')).toMatchObject({ width: 80, autoPrint: false });
  // There was no row for this role; its width matches the receipt printer's.
  expect(await app.getProfile(id, 'z-report')).toMatchObject({ width: 80, autoPrint: false });
  // The old design held only `fontSize`, and the note size follows it.
  expect(await app.loadReceiptDesign(id, 'receipt')).toMatchObject({ fontSize: 30, noteFontSize: 30 });
  // Values taken over are stamped at time zero, so any real choice outranks them. Four such rows
  // are expected.
  expect(await till.query("SELECT 1 FROM receipt_settings_local WHERE stamp LIKE '1970-%'")).toHaveLength(4);

  const [bar] = await app.savedPrinters(id);
  const { styles, activeId } = await app.loadReceiptStyles(id, 'kitchen', bar!.id);
  // The kitchen row's 'large' must reach the original style, here as sizes 32 and 40.
  expect(styles.find((style) => style.id === activeId)).toMatchObject({
    name: 'Printer — Original',
    design: { legacyTextSize: 'large', fontSize: 32, itemFontSize: 40 },
  });
});

describe('a saved printer', () => {
  test('prints with its own style, keeps it when renamed, and gets an original when it is deleted', async () => {
    const { app, id, printers, query } = await printingDevice({ counter: {}, bar: {} });
    const [counter] = await app.savedPrinters(id);
    // The blank name is replaced by a numbered one, checked below as 'Style 3'.
    const style = await app.saveReceiptDesign(id, 'kitchen', compact, ' ', counter!.id);
    // The surrounding spaces must go, as the later 'Till — Original' shows.
    await app.savePrinterDevice(id, ' Till ', counter!.profile);
    const render = vi.spyOn(printers.module, 'renderReceiptHtml');
    await app.printDocument(ticket('Soup'));
    expect(style.name).toBe('Style 3');
    // One kitchen ticket prints on both printers, but only the 80 mm counter has the compact
    // style.
    expect(render.mock.calls.map(([html, width]) => [html.includes('1px dashed #000'), width])).toEqual([
      [true, 80],
      [false, 58],
    ]);

    // Leaves the printer pointing at a missing style, so loading its styles has to supply an
    // original.
    await app.deleteReceiptStyle(id, 'kitchen', style.id);
    await expect(app.activateReceiptStyle(id, 'kitchen', style.id)).rejects.toThrow('could not be found');
    const { styles, activeId } = await app.loadReceiptStyles(id, 'kitchen', counter!.id);
    expect(styles.find((each) => each.id === activeId)?.name).toBe('Till — Original');

    const revision = () => query('SELECT revision FROM printer_settings_revision');
    // Taken after the loading above has made its changes, so that only the listing is measured.
    const settled = await revision();
    await app.savedPrinters(id);
    expect(await revision(), 'listing alone makes no backup due').toEqual(settled);
  });

  test('changes its paper in every role, and keeps what belongs to a role', async () => {
    const { app, id } = await printingDevice({ counter: { settings: { driver: 'sprt' } } });
    const [saved] = await app.savedPrinters(id);
    // Excludes QR for the kitchen role alone; the paper change that follows must not undo it.
    await app.setPrinterPrintType(id, 'kitchen', saved!.profile, 'qr', false);
    // An explicit undefined removes the 'sprt' driver, hence the check that the property is gone.
    await app.savePrinterPaper(id, saved!, { width: 58, driver: undefined });

    const kitchen = await app.getProfile(id, 'kitchen');
    expect(kitchen).toMatchObject({ width: 58, autoPrint: true, excludedPrintTypes: ['qr'] });
    expect(kitchen).not.toHaveProperty('driver');
    expect(await app.getProfile(id, 'receipt')).toMatchObject({ width: 58, autoPrint: false });
    await app.removePrinterDevice(id, saved!);
    await expect(app.savePrinterPaper(id, saved!, {})).rejects.toThrow('no longer saved');
    expect(await app.savedPrinters(id)).toEqual([]);
  });

  test('opens its drawer for cash, whatever becomes of the others', async () => {
    // Only the counter is given pin 5; the bar gets no drawer settings and must stay silent.
    const opening = (drawerPin?: 5) => ({ settings: { drawerAutoOpen: true, drawerPin } });
    const { app, id, printers } = await printingDevice({
      mobile: opening(),
      counter: opening(5),
      bar: {},
      builtin: opening(),
    });
    printers.unplug('mobile');
    // The pattern allows a single line, so the unplugged printer must be the only failure
    // reported.
    await expect(app.openCashDrawersForCharge(id)).rejects.toThrow(
      /^Mobile: Drawer command not confirmed[^\n]*$/,
    );
    // The counter's command is the only write, while the built-in printer's drawer is checked
    // through its state.
    expect(printers.writes()).toEqual([[0x1b, 0x70, 0x01, 0x32, 0xfa]]);
    expect(printers.stateOf('builtin').drawerOpen).toBe(true);
  });
});

test('a setting is stamped after every other, even one from a clock that runs ahead', async () => {
  const { app, id, query } = await printingDevice({});
  const database = await app.printDatabase();
  // The row has another key than the logo, which shows that stamps are compared across the whole
  // location.
  await database.run(
    "INSERT INTO receipt_settings_local VALUES (?, 'shared', 'x', NULL, '2099-01-01T00:00:00.000Z:f', 0)",
    [id],
  );
  await app.saveReceiptLogo(id, null);
  // The stored time .000 plus one millisecond gives .001, since that is later than the real clock.
  // The random digits follow the colon.
  expect(await query("SELECT stamp, dirty FROM receipt_settings_local WHERE key = 'logo'")).toEqual([
    { stamp: expect.stringMatching(/^2099-01-01T00:00:00\.001Z:[0-9a-f]{32}$/), dirty: 1 },
  ]);
});

test('logos are downloaded once, print offline, and a choice on the device wins over the dashboard’s', async () => {
  const restaurant = await createRestaurant({ only: ['storefront'] });
  const till = await printingDevice({ counter: {} }, restaurant);
  const { app, id, device } = till;
  // Recording starts before the first refresh, so the count at the end covers every download.
  const downloads = device.recordRequests('/storage/');
  const website = { logo: expect.stringMatching(/^data:image\/svg\+xml;base64,/), custom: false };
  expect(await app.receiptBranding(id, true)).toMatchObject(website);

  const receipt_logo = 'data:image/png;base64,AAAA';
  await restaurant.sql.insert('restaurant_print_settings', [{ restaurant_id: id, receipt_logo }]);
  expect(await app.receiptBranding(id, true)).toMatchObject({ logo: receipt_logo, custom: true });
  // A stored null is a choice too: the website's logo returns although the dashboard still has its
  // own.
  await app.saveReceiptLogo(id, null);
  expect(await app.receiptBranding(id, true)).toMatchObject(website);
  // Three refreshes, one download: the fresh cached picture is reused while its address stays the
  // same.
  expect(downloads).toHaveLength(1);
  await expect(app.saveReceiptLogo(id, 'data:image/gif;base64,AAAA')).rejects.toThrow('Choose a PNG or JPG');

  device.online.set(false);
  // The refresh fails offline, yet both documents below print from what the device has stored.
  await expect(app.receiptBranding(id, true)).rejects.toThrow('Receipt logo could not sync.');
  await app.printDocument(ticket('Bill', { restaurantId: id, kind: 'receipt' }));
  await app.printDocument(ticket('Soup', { restaurantId: id }));
  // The receipt carries the logo; the kitchen ticket does not.
  expect(till.printed()).toEqual(['[logo]\nBill\nPrint job: 1', 'Soup\nPrint job: 2']);
});
