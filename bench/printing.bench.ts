/*
 * Checks that reading the print queue stays fast as finished jobs pile up, and times the making of
 * a receipt page. Two tills are filled straight through SQL, one with a hundred times the history
 * of the other, and each read is judged by the ratio of its times on both, which depends less on
 * the machine than milliseconds would. The receipt test needs no till and has a budget in
 * milliseconds.
 */
import { it } from 'vitest';
import { receiptDocument } from '@/printing/model/documents/orderDocuments';
import { printerReceiptHtml } from '@/printing/model/receipt/receiptHtml';
import { printingDevice } from '@/printing/testing/printingDevice';
import { line, sampleLines, sampleOrder, samplePayment } from '@/printing/testing/sampleOrder';
import { figuresOf, median, medianMs } from './support/figures';

const report = figuresOf('Printing');

/** A till with that many sent tickets, as many customer copies that nobody asked for, and a few jobs due. */
async function tillWithHistory(finishedJobs: number) {
  const till = await printingDevice({ counter: {} });
  const database = await till.app.printDatabase();
  // The recursive query yields the numbers 1 to `count`, so a single statement inserts that many
  // rows with the same document. The random part of `dedup_key` keeps them distinct, also between
  // calls, where `n` starts at 1 again.
  const add = async (count: number, role: 'kitchen' | 'receipt', state: string, document: object) =>
    database.run(
      `WITH RECURSIVE counter (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM counter WHERE n < ?)
       INSERT INTO print_jobs (restaurant_id, kind, reference, dedup_key, document, profile, state, created_at, updated_at)
       SELECT ?, ?, n, 'receipt:' || hex(randomblob(16)), ?, ?, ?, datetime(), datetime() FROM counter`,
      [
        count,
        till.id,
        role,
        JSON.stringify(document),
        JSON.stringify(await till.app.getProfile(till.id, role)),
        state,
      ],
    );
  const document = { lines: Array(30).fill('1 Margherita: £12.00') };
  await add(finishedJobs, 'kitchen', 'sent', document);
  // These share the state 'queued' with the five jobs below, so a read that narrows by state alone
  // would still go through them.
  await add(finishedJobs, 'receipt', 'queued', document);
  await add(5, 'kitchen', 'queued', { ...document, onlineOrderId: 'order' });
  return till;
}

type Till = Awaited<ReturnType<typeof tillWithHistory>>;

it('reads the queue as fast after a year as after a week', async () => {
  const [young, old] = [await tillWithHistory(500), await tillWithHistory(50_000)];
  const reads: Record<string, (till: Till) => Promise<unknown>> = {
    'Payment resume query': ({ app, id }) => app.duePaymentJobs(id, 'wired'),
    'Online resume query': ({ app, id }) => app.dueOnlineJobs(id, false),
    'Job list': ({ app, id }) => app.listJobs(id),
  };
  for (const [name, read] of Object.entries(reads)) {
    // In turns, so that a busy moment of the machine weighs on both alike.
    const ratios: number[] = [];
    for (let round = 0; round < 9; round++) {
      // Each side is itself a median of 15 runs after 3 warm-ups. At 0.6 ms against 0.4 ms the
      // round gives 1.5, and the fifth of nine sorted ratios is reported.
      ratios.push((await medianMs(() => read(old))) / (await medianMs(() => read(young))));
    }
    report(`${name}, 50,000 finished jobs against 500`, median(ratios), { budget: 2, unit: '×' });
  }
});

it('turns a long order into a page', async () => {
  // Twenty rounds of the sample lines and a lemonade; the 60 lines of the label rely on
  // `sampleLines` holding two.
  const order = sampleOrder({
    items: Array.from({ length: 20 }, () => [...sampleLines, line('Lemonade', 350)]).flat(),
  });
  const toHtml = () => printerReceiptHtml(receiptDocument(order, samplePayment).rows!);
  report('60-line order, snapshot to HTML', await medianMs(toHtml, { warmUps: 10 }), {
    budget: 10,
    unit: 'ms',
  });
});
