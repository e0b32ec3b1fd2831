import { isRecord } from './json';

// Readers for JSON that many versions of many writers produced: a value of the wrong type reads as empty.

export type LooseRecord = Record<string, unknown>;

export const object = (value: unknown): LooseRecord => (isRecord(value) ? value : {});

export const objects = (value: unknown): LooseRecord[] => (Array.isArray(value) ? value.map(object) : []);

export const text = (value: unknown): string => (typeof value === 'string' ? value : '');

/** A numeric text does not count. */
export const wholeNumber = (value: unknown): number | null =>
  typeof value === 'number' && Number.isSafeInteger(value) ? value : null;
