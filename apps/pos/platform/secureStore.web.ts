import type { TextStorage } from './keyValue';

const slot = (key: string) => `secure:${key}`;

/** A browser has no keystore: the values rest in the origin's own storage. */
export const secureStore: TextStorage = {
  getItem: async (key) => localStorage.getItem(slot(key)),
  setItem: async (key, value) => localStorage.setItem(slot(key), value),
  removeItem: async (key) => localStorage.removeItem(slot(key)),
};
