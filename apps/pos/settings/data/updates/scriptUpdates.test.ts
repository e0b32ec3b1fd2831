/*
 * Drives the script updater on a fake clock, with a hand-made service whose check finds an update
 * at once and whose fetch sets the pending key. Each test sets the conditions for a reload, moves
 * the clock to either side of the moment when something is due, and counts the reloads or reads
 * the notice.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { deferred } from '@/lib/deferred';
import { createStore } from '@/lib/store';
import { softKeyboard } from '@/platform/softKeyboard';
import { runPrinterOperation } from '@/printing/data/printers/printerQueues';
import { createScriptUpdates } from './scriptUpdates';

const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1_000);

// The clock is faked before an updater is made, because the updater reads the time on creation.
beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(softKeyboard, 'dismiss').mockReturnValue();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** An app that has just found and downloaded an update. */
async function withDownloadedUpdate(conditions: { enabled: boolean; safeToReload: boolean }) {
  const pending = createStore<string | null>(null);
  const reload = vi.fn(async () => {});
  const updates = createScriptUpdates({
    isEnabled: true,
    runningUpdateId: null,
    pendingKey: pending.get,
    isBusy: () => false,
    subscribe: pending.subscribe,
    check: async () => true,
    fetch: async () => pending.set('next'),
    reload,
  });
  onTestFinished(updates.start());
  // No time has to pass for the first check and fetch, only their promises have to settle.
  await pass(0);
  // Where safeToReload turns true this counts as a touch, so the quiet minute starts here.
  updates.setConditions(conditions);
  return { updates, reload };
}

it('reloads only once a ticket has left for its printer', async () => {
  const done = deferred();
  // This operation stays open until done resolves, so the reload that falls due after 60 seconds
  // is still held back at 70.
  void runPrinterOperation(null, () => done.promise);
  const { reload } = await withDownloadedUpdate({ enabled: true, safeToReload: true });
  await pass(70);
  expect(reload).not.toHaveBeenCalled();
  done.resolve();
  await pass(5);
  expect(reload).toHaveBeenCalledOnce();
});

// Each row breaks one condition for a reload; the last column says whether the keyboard is
// visible.
it.each([
  ['staff are working', { enabled: true, safeToReload: false }, false],
  ['a package is pending', { enabled: false, safeToReload: true }, false],
  ['the keyboard is up', { enabled: true, safeToReload: true }, true],
])('does not reload by itself while %s', async (_, conditions, isTyping) => {
  vi.spyOn(softKeyboard, 'isVisible').mockReturnValue(isTyping);
  const { reload } = await withDownloadedUpdate(conditions);
  await pass(3_600);
  expect(reload).not.toHaveBeenCalled();
});

it('reloads a minute after the last touch, and after a failure waits five unless staff ask', async () => {
  const { updates, reload } = await withDownloadedUpdate({ enabled: true, safeToReload: true });
  reload.mockRejectedValue(new Error('No'));
  // The touch at 50 seconds moves the reload from 60 to 110: nothing has happened at 109, and the
  // first attempt fails at 110.
  await pass(50);
  updates.markInteraction();
  await pass(59);
  expect(reload).toHaveBeenCalledTimes(0);
  await pass(1);
  expect(updates.state.get().reloadFailed).toBe(true);

  // One second before the retry is due, a refresh goes ahead without waiting. Its failure starts a
  // new five minutes, so the 610 seconds that follow hold attempts at 300 and 600, four in all.
  await pass(299);
  expect(reload).toHaveBeenCalledTimes(1);
  updates.refresh();
  await pass(0);
  expect(reload).toHaveBeenCalledTimes(2);
  await pass(610);
  expect(reload).toHaveBeenCalledTimes(4);
});

it('offers a dismissed update again after five minutes, as a new notice', async () => {
  const { reminder } = (await withDownloadedUpdate({ enabled: true, safeToReload: false })).updates;
  const { generation } = reminder.state.get();
  reminder.onDismiss();
  await pass(299);
  expect(reminder.state.get().visible).toBe(false);
  await pass(1);
  expect(reminder.state.get()).toEqual({ visible: true, generation: generation + 1 });
});
