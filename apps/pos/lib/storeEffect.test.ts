import { expect, it } from 'vitest';
import { createStore } from './store';
import { storeEffect } from './storeEffect';

it('does not run again once its own clean-up has stopped it', () => {
  const store = createStore(1);
  const log: string[] = [];
  const stop = storeEffect(
    store,
    (value) => [value],
    (value) => {
      log.push(`run ${value}`);
      return () => {
        log.push(`end ${value}`);
        stop();
      };
    },
  );
  store.set(2);
  expect(log).toEqual(['run 1', 'end 1']);
});
