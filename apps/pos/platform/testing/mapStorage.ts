/*
 * Backs TextStorage with the caller's map, and passes each access through whileAlive, so that a
 * killed process can neither read nor change it.
 */
import type { TextStorage } from '../keyValue';
import type { AppProcess } from './appProcess';

export function mapStorage({ whileAlive }: AppProcess, values: Map<string, string>): TextStorage {
  return {
    getItem: (key) => whileAlive(() => values.get(key) ?? null),
    setItem: (key, value) => whileAlive(() => void values.set(key, value)),
    removeItem: (key) => whileAlive(() => void values.delete(key)),
  };
}
