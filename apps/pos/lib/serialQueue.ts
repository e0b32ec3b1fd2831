export type SerialQueue = <Result>(work: () => Promise<Result>) => Promise<Result>;

/** Runs work one piece at a time, in call order. A failure goes to its own caller and never stops the queue. */
export function createSerialQueue(): SerialQueue {
  let tail: Promise<unknown> = Promise.resolve();
  return (work) => {
    const result = tail.then(work);
    tail = result.catch(() => undefined);
    return result;
  };
}

/** One serial queue for each key, forgotten once it has drained. */
export function createKeyedQueue() {
  const tails = new Map<string, Promise<unknown>>();
  return <Result>(key: string, work: () => Promise<Result>): Promise<Result> => {
    const result = (tails.get(key) ?? Promise.resolve()).then(work);
    const forget = () => void (tails.get(key) === tail && tails.delete(key));
    const tail: Promise<unknown> = result.then(forget, forget);
    tails.set(key, tail);
    return result;
  };
}
