import type { TestRestaurant } from '@local-backend/testing/createRestaurant';
import type { RegisterOptions } from '@local-backend/testing/openRegister';
import { expect, onTestFinished, vi } from 'vitest';
import { attachPrinters } from '@/printing/testing/attachPrinters';
import { signedInDevice } from '@/session/testing/signedInDevice';

export const PATIENTLY = { timeout: 15_000, interval: 20 };

const OWED_KEY = /(unsettled|given-up|pending-link)(?!.*unreadable)/;

export const loadPayments = async () => ({
  ...(await import('@/platform/simulator/printers/setUpPrinter')),
  ...(await import('@/printing/data/database/printDatabase')),
  ...(await import('@/printing/data/jobs/jobActions')),
  ...(await import('@/printing/data/jobs/jobRows')),
  ...(await import('@/ui/notices/showNotices')),
  ...(await import('../data/checkouts/unsettledCheckouts')),
  ...(await import('../data/links/pendingLinks')),
  ...(await import('../data/posPayments')),
  ...(await import('../data/unpaidCheckout')),
});

type Payments = Awaited<ReturnType<typeof loadPayments>>;

function kindOf(text: string) {
  if (text.includes('Scan QR code to pay')) return 'slip';
  return text.includes('Merchant') ? 'receipt' : 'ticket';
}

/** A register with a printer that prints everything by itself. */
export async function printingTill(restaurant: TestRestaurant, options?: RegisterOptions) {
  const { restaurantId } = restaurant;
  const device = await signedInDevice(restaurant, options);
  const printers = attachPrinters(device);
  const paper = () => printers.printouts().map(({ text }) => ({ kind: kindOf(text), text }));
  const owed = () => [...device.keyValue.keys()].filter((key) => OWED_KEY.test(key));

  /** As each return to the app does. */
  function giveWorkATurn() {
    device.setAppState('inactive');
    device.setAppState('active');
  }

  /** Gives background work turn after turn until the condition holds. */
  const hurryUntil = (condition: () => boolean) =>
    vi.waitUntil(
      () => {
        giveWorkATurn();
        return condition();
      },
      { ...PATIENTLY, interval: 100 },
    );

  /** Waits until the notices on record hold these texts, one each, in any order. */
  function reads({ noticeStore }: Payments, texts: readonly string[]) {
    const found = () => {
      giveWorkATurn();
      const messages = noticeStore.get().map(({ message = '' }) => message);
      return messages.map((message) => texts.find((text) => message.includes(text)) ?? message).sort();
    };
    return expect.poll(found, PATIENTLY).toEqual([...texts].sort());
  }

  return {
    device,
    printers,
    owed,
    hurryUntil,
    reads,
    textOf: (kind: string) => paper().find((each) => each.kind === kind)?.text,
    /** Connects the printer and starts the workers of a run of the app. */
    async switchOn(app: Payments) {
      await app.setUpPrinter(printers, restaurantId, 'counter', { automaticReceipts: true });
      onTestFinished(app.watchUnansweredCheckouts(restaurantId));
      onTestFinished(app.watchPendingLinks(restaurantId));
    },
    /** The kinds of paper that have come out, once the device owes nothing and its queue is empty. */
    async settled(app: Payments) {
      const unsent = async () =>
        (await app.listJobs(restaurantId)).filter(({ state }) => state === 'queued' || state === 'sending');
      await hurryUntil(() => owed().length === 0);
      await expect.poll(unsent, PATIENTLY).toEqual([]);
      return paper()
        .map(({ kind }) => kind)
        .sort();
    },
  };
}
