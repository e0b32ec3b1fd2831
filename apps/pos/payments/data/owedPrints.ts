import { foregroundTask } from '@/backend/foregroundTask';
import { isRefusal } from '@/backend/rpc';
import { backendNow } from '@/lib/backendTime';
import type { Unsubscribe } from '@/lib/listeners';
import { type LooseRecord, object } from '@/lib/looseValues';
import { problemSentence } from '@/lib/posErrorMessages';
import { createKeyedQueue } from '@/lib/serialQueue';
import { keyValue } from '@/platform/keyValue';
import { readStored } from '@/session/data/storedValues';
import { openCheckouts } from './openCheckouts';

// The device that takes a payment prints its receipt and ticket, and it may never hear that the payment was made. So
// every way of paying puts what it would owe on record first, and takes it off once the prints are in the queue.

const UNREADABLE = {
  title: 'Saved payments could not be read',
  message:
    'Payments and links of this device may go through without printing. Check Transactions and Expedite before charging an order again.',
};
const ASK_PAUSE_MS = 5_000;
/** A request that timed out may still arrive, but not after this long. */
const LATEST_ARRIVAL_MS = 5 * 60_000;

export type Owed = { restaurantId: string };

/** What is left to do about a record, now that its outcome is known. */
export type Settlement = {
  print?(): Promise<unknown>;
  /** `problem` is empty when the prints could be queued. */
  tell?(problem: string): void;
};

/** Tells staff that a payment has not arrived, unless they know. False while they are at a checkout, and may press again. */
export type TellOnce = (tell: () => void) => boolean;

/** Finds out what became of a record. Null while it is too early to say. After a failure it is asked again. */
type Ask<Entry> = (owed: Entry, life: AbortSignal, tellOnce: TellOnce) => Promise<Settlement | null>;

type Kind<Entry> = {
  keyPrefix: string;
  idOf(owed: Entry): string;
  /** A stored record that fails this is dropped. */
  isValid(stored: LooseRecord): boolean;
};

/** `sentAt` is by the backend's time. Ask this before reading the outcome, or the request could arrive between the two. */
export const mayStillArrive = (sentAt: number): boolean => backendNow() - sentAt < LATEST_ARRIVAL_MS;

const warnUnrecorded = (error: unknown) => console.warn('[Checkout] Could not record the order', error);

/** Keeps one kind of record, as a stored list for each location, until its outcome is known. */
export function createOwedPrints<Entry extends Owed>({ keyPrefix, idOf, isValid }: Kind<Entry>) {
  const keyOf = (restaurantId: string) => `${keyPrefix}.${restaurantId}`;
  /** Reads take their turn too, so each operation sees everything that was asked for before it. */
  const inTurn = createKeyedQueue();
  /** Records whose request is under way, or has been answered and is about to queue its own prints. */
  const attendedIds = new Set<string>();
  /** Records of which staff have been told that their payment has not arrived. */
  const toldIds = new Set<string>();

  async function read(restaurantId: string): Promise<Entry[]> {
    function parse(stored: unknown): Entry[] {
      if (!Array.isArray(stored)) throw new Error('Not a list');
      return stored.filter((each) => object(each).restaurantId === restaurantId && isValid(each));
    }
    return (await readStored(keyValue, keyOf(restaurantId), parse, UNREADABLE)) ?? [];
  }

  const list = (restaurantId: string) => inTurn(restaurantId, () => read(restaurantId));

  /** Stores what `edit` makes of the record with this id, if it answers one. Answers the record as it was. */
  function change(restaurantId: string, id: string, edit: (stored?: Entry) => Entry | undefined) {
    return inTurn(restaurantId, async () => {
      const records = await read(restaurantId);
      const place = records.findIndex((each) => idOf(each) === id);
      const before: Entry | undefined = records[place];
      const after = edit(before);
      if (after === before) return before;
      records.splice(before ? place : records.length, 1, ...(after ? [after] : []));
      const key = keyOf(restaurantId);
      await (records.length > 0 ? keyValue.setItem(key, JSON.stringify(records)) : keyValue.removeItem(key));
      return before;
    });
  }

  const replace = (owed: Entry, next?: Entry) => change(owed.restaurantId, idOf(owed), () => next);

  /** From here on it is asked about. */
  const leave = (owed: Entry) => void attendedIds.delete(idOf(owed));

  /** Sends a request with its record stored, and leaves an answered one to `discharge`. Storage stops no payment. */
  async function send<Answer>(owed: Entry, request: () => Promise<Answer>): Promise<Answer> {
    const id = idOf(owed);
    attendedIds.add(id);
    toldIds.delete(id);
    const earlier = await replace(owed, owed).catch((error) => void warnUnrecorded(error));
    try {
      return await request();
    } catch (error) {
      // This try owes nothing, but an earlier one that went unanswered still may.
      if (isRefusal(error)) await replace(owed, earlier).catch(warnUnrecorded);
      leave(owed);
      throw error;
    }
  }

  /** Queues a record's prints and forgets it. Answers what went wrong, or the empty text. */
  async function discharge(owed: Entry, print: Settlement['print']): Promise<string> {
    let problem = '';
    try {
      await print?.();
    } catch (error) {
      problem = problemSentence(error, 'Unknown error');
    }
    await replace(owed).catch(warnUnrecorded);
    leave(owed);
    return problem;
  }

  async function settle(owed: Entry, ask: Ask<Entry>, life: AbortSignal) {
    const id = idOf(owed);
    const settlement = await ask(owed, life, (tell) => {
      if (openCheckouts.get() > 0) return false;
      if (!toldIds.has(id)) tell();
      toldIds.add(id);
      return true;
    });
    // Staff may have pressed again meanwhile, and that try sees to itself.
    if (!settlement || attendedIds.has(id)) return;
    const problem = await discharge(owed, settlement.print);
    settlement.tell?.(problem);
  }

  /** Asks about every record that nobody is attending to, now and every few seconds. It never charges anything. */
  function watch(restaurantId: string, ask: Ask<Entry>): Unsubscribe {
    const task = foregroundTask(async (life) => {
      const unattended = (await list(restaurantId)).filter((owed) => !attendedIds.has(idOf(owed)));
      const turns = unattended.map((owed) => settle(owed, ask, life));
      await Promise.allSettled(turns);
      await Promise.all(turns);
    }, ASK_PAUSE_MS);
    task.start();
    return task.stop;
  }

  return {
    list,
    change,
    keep: (owed: Entry) => replace(owed, owed),
    send,
    leave,
    discharge,
    watch,
  };
}
