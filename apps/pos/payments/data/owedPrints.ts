import { foregroundTask } from '@/app/backend/foregroundTask';
import { isRefusal } from '@/app/backend/rpc';
import { readStored, type UnreadableWarning } from '@/app/session/data/storedValues';
import { backendNow } from '@/lib/backendTime';
import { isRecord, sameJson } from '@/lib/json';
import type { Unsubscribe } from '@/lib/listeners';
import { type LooseRecord, object } from '@/lib/looseValues';
import { problemSentence } from '@/lib/posErrorMessages';
import { createKeyedQueue } from '@/lib/serialQueue';
import { forgivingStorage } from '@/platform/forgivingStorage';
import { keyValue, type TextStorage } from '@/platform/keyValue';

// The device that takes a payment prints its receipt and ticket, and it may never hear that the payment was made. So
// every way of paying puts what it would owe on record first, and takes it off only once the prints are in the queue.

const SETTLE_PAUSE_MS = 5_000;
/** A request that timed out may still arrive, but not after this long. */
const LATEST_ARRIVAL_MS = 5 * 60_000;
/** Staff heard of the first. Prints that cannot be stored for this many turns never will be. */
const MAX_FAILURES = 60;

export type Owed = {
  restaurantId: string;
  /** How often its prints could not be queued. From the first time on, staff know of the payment. */
  failures?: number;
};

/** What to do about a record, now that its outcome is known. */
export type Settlement = {
  /** Must be safe to repeat, as queueing is: a document is stored once for each payment. */
  print?(): Promise<unknown>;
  /** Runs once, after the first try to print. `problem` is empty when that went well. */
  tell?(problem: string): void;
};

/** Finds out what became of a record. Null while it is too early to say. After a failure it is asked again. */
type Ask<Entry> = (owed: Entry, life: AbortSignal) => Promise<Settlement | null>;

type Kind<Entry> = {
  keyPrefix: string;
  idOf(owed: Entry): string;
  /** A stored record that fails this is dropped. */
  isValid(stored: LooseRecord): boolean;
  /** Earlier versions stored a map by id. This gives what one of its records lacks, besides the restaurant. */
  upgrade?(stored: LooseRecord): Partial<Entry>;
  /** Given once, when nothing can be made of what is stored. */
  unreadable: UnreadableWarning;
  /** Unless set, a full disk stops nothing: the prints, which it refuses too, come out once it has room again. */
  storage?: TextStorage;
};

/** `sentAt` is by the backend's time. Ask this before reading the outcome, or the request could arrive between the two. */
export const mayStillArrive = (sentAt: number): boolean => backendNow() - sentAt < LATEST_ARRIVAL_MS;

const warnUnrecorded = (error: unknown) => console.warn('[Checkout] Could not record the order', error);

/** Keeps, retries and forgets one kind of record, as a stored list for each location. */
export function createOwedPrints<Entry extends Owed>(kind: Kind<Entry>) {
  const { keyPrefix, idOf, isValid, upgrade, unreadable, storage = forgivingStorage(keyValue) } = kind;
  /** Reads take their turn too, so each operation sees everything that was asked for before it. */
  const inTurn = createKeyedQueue();
  /** Records whose request is under way, or has been answered and is about to queue its own prints. */
  const attendedIds = new Set<string>();
  const keyOf = (restaurantId: string) => `${keyPrefix}.${restaurantId}`;

  async function read(restaurantId: string): Promise<Entry[]> {
    const upgraded = (old: LooseRecord) => ({ restaurantId, ...old, ...upgrade?.(old) });
    function parse(json: unknown): Entry[] {
      const stored = isRecord(json) ? Object.values(json).map(object).map(upgraded) : json;
      if (!Array.isArray(stored)) throw new Error('Not a list');
      const valid = stored.filter((each) => object(each).restaurantId === restaurantId && isValid(each));
      if (valid.length === 0 && stored.length > 0) throw new Error('No valid record');
      return valid;
    }
    return (await readStored(storage, keyOf(restaurantId), parse, unreadable)) ?? [];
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
      await (records.length > 0 ? storage.setItem(key, JSON.stringify(records)) : storage.removeItem(key));
      return before;
    });
  }

  const replace = (owed: Entry, next?: Entry) => change(owed.restaurantId, idOf(owed), () => next);

  /** Sends a request with its record stored, and leaves an answered one to `discharge`. Storage stops no payment. */
  async function send<Answer>(owed: Entry, request: () => Promise<Answer>): Promise<Answer> {
    attendedIds.add(idOf(owed));
    const recorded = replace(owed, owed);
    const earlier = await recorded.catch((error) => void warnUnrecorded(error));
    try {
      return await request();
    } catch (error) {
      // This try owes nothing, but an earlier one that went unanswered still may.
      if (isRefusal(error)) await replace(owed, earlier).catch(warnUnrecorded);
      attendedIds.delete(idOf(owed));
      throw error;
    }
  }

  /** Queues a record's prints and forgets it, or keeps it for another try. Answers the problem, or the empty text. */
  async function discharge(owed: Entry, print: Settlement['print']): Promise<string> {
    const failures = (owed.failures ?? 0) + 1;
    let problem = '';
    try {
      await print?.();
    } catch (error) {
      problem = problemSentence(error, 'Unknown error');
    }
    const retry = problem && failures < MAX_FAILURES ? { ...owed, failures } : undefined;
    // A record that stays by mistake is merely settled once more.
    await replace(owed, retry).catch(warnUnrecorded);
    attendedIds.delete(idOf(owed));
    return problem;
  }

  const unattended = async (restaurantId: string) =>
    (await list(restaurantId)).filter((owed) => !attendedIds.has(idOf(owed)));

  async function settle(owed: Entry, ask: Ask<Entry>, life: AbortSignal) {
    const settlement = await ask(owed, life);
    // Staff may have pressed again meanwhile, and that try sees to itself.
    if (!settlement || !(await unattended(owed.restaurantId)).some((each) => sameJson(each, owed))) return;
    const problem = await discharge(owed, settlement.print);
    if (!owed.failures) settlement.tell?.(problem);
  }

  /** Asks about every record that nobody is attending to, now and every few seconds. It never charges anything. */
  function watch(restaurantId: string, ask: Ask<Entry>): Unsubscribe {
    const task = foregroundTask(async (life) => {
      const turns = (await unattended(restaurantId)).map((owed) => settle(owed, ask, life));
      await Promise.allSettled(turns);
      await Promise.all(turns);
    }, SETTLE_PAUSE_MS);
    task.start();
    return task.stop;
  }

  return {
    list,
    change,
    keep: (owed: Entry) => replace(owed, owed),
    forget: (owed: Entry) => replace(owed),
    send,
    discharge,
    watch,
  };
}
