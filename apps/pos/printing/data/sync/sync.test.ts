/*
 * Runs tills against a local backend to test how settings, printers, logos and print errors are
 * synced. As a rule a test creates its own restaurant and acts through till.app, and calls sync by
 * hand where the order in which devices push matters. Faults are staged on till.device: failed
 * requests, lost answers, a wiped database or a replaced fetch. The table of bad rows near the end
 * needs neither till nor backend, as it calls readSettingEntry directly.
 */
import { createRestaurant, type TestRestaurant } from '@local-backend/testing/createRestaurant';
import { expect, onTestFinished, test, vi } from 'vitest';
import { deferred } from '@/lib/deferred';
import { defaultReceiptDesign } from '../../model/receipt/receiptDesign';
import { printingDevice } from '../../testing/printingDevice';
import { ticket } from '../../testing/sampleOrder';
import { readSettingEntry } from './readSettingEntry';

type Till = Awaited<ReturnType<typeof printingDevice>>;

/**
 * 32 hexadecimal digits satisfy both the stamp and the style id patterns of readSettingEntry.
 */
const ID = 'a'.repeat(32);
const stampAt = (time: string) => `${time}:${ID}`;
const STAMP = stampAt('2026-01-01T00:00:00.000Z');
const logo = (content: string) => `data:image/png;base64,${content}`;

const sync = (till: Till) => till.app.syncReceiptSettings(till.id);
/**
 * Without a printer id, the new style becomes the location's active one.
 */
const saveStyle = (till: Till, name: string) =>
  till.app.saveReceiptDesign(till.id, 'kitchen', defaultReceiptDesign, name);
const styleNames = async (till: Till) =>
  (await till.app.loadReceiptStyles(till.id, 'kitchen')).styles.map(({ name }) => name);
/**
 * Calls the backend function directly, past the checks and stamps of a till.
 */
const push = ({ rpc, restaurantId }: TestRestaurant, entries: object[]) =>
  rpc('sync_pos_receipt_settings', { p_restaurant_id: restaurantId, p_entries: entries });

test('the backend keeps the greater stamp by its bytes, and keeps deletions', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const entry = (value: unknown, stamp: string) => ({ scope: 'shared', key: 'logo', value, stamp });
  // A dictionary order ignores the punctuation, and would put these two the other way round.
  const [lesser, greater] = [
    entry({ logo: null }, stampAt('2026-01-01T00:00:00.9Z')),
    entry(null, stampAt('2026-01-01T00:00:001Z')),
  ];
  // Both stamps agree up to 00:00:00, where one goes on with a point and the other with a 1. The
  // point is the lesser byte.
  expect(await push(restaurant, [lesser])).toEqual([lesser]);
  expect(await push(restaurant, [greater])).toEqual([greater]);
  // The answer is the entry that the backend holds, so a value with a lesser stamp does not undo
  // the deletion.
  expect(await push(restaurant, [lesser])).toEqual([greater]);
});

test('staff are told of settings that the backend refuses, and not of an outage', async () => {
  const till = await printingDevice({}, await createRestaurant({ only: [] }));
  const outage = deferred();
  // The watcher and the failure are in place before housekeeping starts, so that its first sync
  // meets the outage.
  till.device.onRequests('pos_receipt_settings', () => outage.resolve());
  const end = till.device.failRequests('pos_receipt_settings');
  onTestFinished(till.app.startPrintHousekeeping(till.id));
  await outage.promise;
  end();

  // The notices are read when the next request goes out, after the outage, and only the first such
  // request counts.
  const told = new Promise((resolve) => {
    till.device.beforeRequests('pos_receipt_settings', () => resolve(till.notices()));
  });
  // Saving a logo makes housekeeping sync without waiting for its interval.
  await till.app.saveReceiptLogo(till.id, logo('first'));
  expect(await told).toEqual([]);

  till.device.failRequests('pos_receipt_settings', new Response('{"message":"Refused"}', { status: 400 }));
  await till.app.saveReceiptLogo(till.id, logo('second'));
  // The refusal is handled in the background, so the notice has to be polled for.
  await vi.waitFor(() => expect(till.notices()).toEqual(['Saved locally. Retrying automatically.']));
});

test('a database that is slow to answer is no failure of the sync', async () => {
  const till = await printingDevice({}, await createRestaurant({ only: [] }));
  const busy = deferred<void>();
  // Holds the database until busy resolves, and the sync below has to wait for it.
  void till.app.inPrintTransaction(() => busy.promise);
  // Only timeouts are faked, so 20 seconds pass at once while promises run as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // A failure becomes text, so that the comparison at the end shows it.
  const outcome = sync(till).then(() => 'synced', String);
  await vi.advanceTimersByTimeAsync(20_000);
  vi.useRealTimers();
  busy.resolve();
  expect(await outcome).toBe('synced');
});

test('two devices come to agree on styles, deletions and the later logo, also after a lost answer', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const [first, second] = [await printingDevice({}, restaurant), await printingDevice({}, restaurant)];
  const doomed = await saveStyle(first, 'Doomed');
  await first.app.saveReceiptLogo(first.id, logo('early'));
  await saveStyle(second, 'Kept');
  await second.app.saveReceiptLogo(second.id, logo('late'));

  // The push arrives but the device does not hear of it, and must send the same entries again
  // later.
  second.device.loseNextAnswer('sync_pos_receipt_settings');
  await expect(sync(second)).rejects.toThrow();
  await sync(first);
  await sync(second);
  // Deletes a style that the other device made and this one has just received.
  await second.app.deleteReceiptStyle(second.id, 'kitchen', doomed.id);
  await sync(second);
  await sync(first);

  for (const till of [first, second]) {
    expect(await styleNames(till)).toEqual(['Kept']);
    expect((await till.app.receiptBranding(till.id)).logo).toBe(logo('late'));
    expect(await till.query('SELECT key FROM receipt_settings_local WHERE dirty')).toEqual([]);
  }
});

test('a setting written while its push is in flight goes out with the next sync', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const till = await printingDevice({}, restaurant);
  await till.app.saveReceiptLogo(till.id, logo('first'));
  // The hook removes itself first, so the save happens during one push alone and the second sync
  // goes undisturbed.
  const stop = till.device.beforeRequests('sync_pos', async () => {
    stop();
    await till.app.saveReceiptLogo(till.id, logo('second'));
  });
  await sync(till);
  await sync(till);
  const held = await restaurant.sql('select value from pos_receipt_settings where restaurant_id = $1', [
    till.id,
  ]);
  expect(held).toEqual([{ value: { logo: logo('second') } }]);
});

test('more settings than fit a push or a page all arrive', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const [first, second] = [await printingDevice({}, restaurant), await printingDevice({}, restaurant)];
  // An empty name becomes Style 1, Style 2 and so on up to Style 260, since each save counts on
  // from the highest version.
  for (let count = 0; count < 260; count++) await saveStyle(first, '');
  await sync(first);
  await sync(second);
  expect(await styleNames(second)).toHaveLength(260);
});

test('a wiped device gets its own printers back, but a removed printer stays removed', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const till = await printingDevice(
    { counter: { settings: { feedLines: 3 } }, mobile: { roles: ['kitchen'] } },
    restaurant,
  );
  // A second device with a different printer shows that the backups are kept apart.
  const other = await printingDevice({ bar: {} }, restaurant);
  await sync(till);
  await sync(other);
  const printers = await till.app.savedPrinters(till.id);

  till.device.kill();
  till.device.wipeDatabases();
  await till.restart();
  // Proves that the wipe emptied the table, so the printers found after the sync come from the
  // backup.
  expect(await till.app.savedPrinters(till.id)).toEqual([]);
  await sync(till);
  expect(new Set(await till.app.savedPrinters(till.id))).toEqual(new Set(printers));
  expect(await till.app.getProfiles(till.id, 'receipt')).toMatchObject([{ feedLines: 3 }]);

  // Now the empty tables are a change, unlike after the wipe, so they replace the backup.
  for (const printer of printers) await till.app.removePrinterDevice(till.id, printer);
  await sync(till);
  expect(await till.app.savedPrinters(till.id)).toEqual([]);
});

test('once fetched, the website’s logo and the partner’s artwork print without the network', async () => {
  const restaurant = await createRestaurant({ only: ['storefront'] });
  await restaurant.control('assign-partner');
  const till = await printingDevice({ counter: {} }, restaurant);
  const { logo: website, resellerLogo } = await till.app.receiptBranding(till.id, true);
  const render = vi.spyOn(till.printers.module, 'renderReceiptHtml');

  till.device.online.set(false);
  await till.app.printDocument(ticket('Soup', { restaurantId: till.id, kind: 'receipt' }));
  // Takes the embedded images from the rendered page in their order; the lookbehind keeps the
  // attribute name out of the match.
  const pictures = render.mock.lastCall?.[0].match(/(?<=src=")data:image[^"]+/g);
  expect(pictures).toEqual([website, resellerLogo]);
});

test('artwork of which only a part arrives is not kept', async () => {
  const restaurant = await createRestaurant({ only: ['storefront'] });
  const till = await printingDevice({}, restaurant);
  const { device } = till;
  const { fetch } = device;
  device.fetch = async (url, init) => {
    const response = await fetch(url, init);
    if (!response.headers.get('content-type')?.startsWith('image/')) return response;
    const whole = await response.arrayBuffer();
    // Announces the full length for a body of 20 bytes, like a download that breaks off.
    const headers = { 'content-type': 'image/png', 'content-length': String(whole.byteLength) };
    return new Response(whole.slice(0, 20), { headers });
  };
  await expect(till.app.receiptBranding(till.id, true)).rejects.toThrow('could not be read');

  device.fetch = fetch;
  // The 20 bytes would give 28 characters of base64 after a prefix of 22, so a length above 100
  // rules out the cut artwork.
  expect((await till.app.receiptBranding(till.id, true)).logo?.length).toBeGreaterThan(100);
});

test('a logo that the shared setting may not hold is printed, and stops no sync', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const webp = 'data:image/webp;base64,AAAA';
  await restaurant.sql.insert('restaurant_print_settings', [
    { restaurant_id: restaurant.restaurantId, receipt_logo: webp },
  ]);
  const [first, second] = [await printingDevice({}, restaurant), await printingDevice({}, restaurant)];
  expect((await first.app.receiptBranding(first.id, true)).logo).toBe(webp);
  await saveStyle(first, 'Kept');
  await sync(first);

  // Puts the logo among the shared settings without a till, so the second device has to get past
  // it to reach the style.
  await push(restaurant, [{ scope: 'shared', key: 'logo', value: { logo: webp }, stamp: STAMP }]);
  await sync(second);
  expect(await styleNames(second)).toContain('Kept');
});

/**
 * Valid as it stands, so each style row below fails by the one thing that it changes.
 */
const style = { id: ID, name: 'Plain', version: 1, createdAt: '2026-01-01', design: defaultReceiptDesign };

// The index in the title tells apart the two rows that share the key logo.
test.each([
  ['logo', null, '2026-01-01T00:00:00.000Z', 'Invalid receipt settings version.'],
  ['style:kitchen:other', style, STAMP, 'Invalid receipt style.'],
  [`style:kitchen:${ID}`, { ...style, design: { padding: 11 } }, STAMP, 'Invalid receipt design'],
  ['active:kitchen', 'latest', STAMP, 'Invalid active receipt style.'],
  ['logo', { logo: 'data:image/gif;base64,AAAA' }, STAMP, 'Invalid receipt logo.'],
  ['colour', 'red', STAMP, 'Unknown receipt setting.'],
])('a bad row is refused: %s %#', (key, value, stamp, message) => {
  expect(() => readSettingEntry({ scope: 'shared', key, value, stamp })).toThrow(message);
});

test('print errors go out 25 at a time, and are stored once when an answer is lost', async () => {
  const restaurant = await createRestaurant({ only: [] });
  const till = await printingDevice({ counter: {} }, restaurant);
  // Each of the 30 tickets then fails to print and leaves an error to upload.
  till.printers.unplug('counter');
  for (let count = 0; count < 30; count++)
    await till.app.printDocument(ticket(`T${count}`, { restaurantId: till.id }));
  const stored = () =>
    restaurant.sql('select * from private.print_errors where restaurant_id = $1', [till.id]);

  till.device.loseNextAnswer('/print-errors');
  // The first 25 are stored but their answer is lost, so the second call sends them again and the
  // count stays at 25. The third call sends the last 5.
  for (const expected of [25, 25, 30]) {
    await till.app.syncPrintErrors(till.id);
    expect(await stored()).toHaveLength(expected);
  }
  expect((await stored())[0]).toMatchObject({
    app_version: expect.stringMatching(/^[\d.]+ \(\d+\)$/),
    event: { reference: 'T0', state: 'blocked' },
  });
  expect(await till.query('SELECT 1 FROM print_error_events WHERE NOT uploaded')).toEqual([]);
});
