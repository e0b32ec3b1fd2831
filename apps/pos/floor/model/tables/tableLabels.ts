import { type FloorTable, MAX_LABEL_NUMBER } from '../floorRecords';

/** The first number from `start` upwards, wrapping round to 1, that no table's name uses with this prefix. */
export function nextNumber(tables: readonly FloorTable[], prefix: string, start: number): number | null {
  const taken = new Set(tables.map(({ name }) => name.toLowerCase()));
  const free = Array.from({ length: MAX_LABEL_NUMBER }, (_, index) => index + 1).filter(
    (number) => !taken.has(`${prefix}${number}`.toLowerCase()),
  );
  return free.find((number) => number >= start) ?? free[0] ?? null;
}

/** The label as the toolbar shows it. A table without label fields has it read from its name. */
export function labelParts(table: FloorTable): { prefix: string; number: number } {
  const digits = /\d*$/.exec(table.name)?.[0] ?? '';
  return {
    prefix: table.label_letter ?? table.name.slice(0, table.name.length - digits.length),
    number: table.label_number ?? Number(digits),
  };
}

export function relabel(table: FloorTable, letter: string, number: number | null): FloorTable {
  return { ...table, label_letter: letter, label_number: number, name: `${letter}${number || ''}` };
}

/** What is written on the table top. */
export function tableLabel({ name, label_letter, label_number }: FloorTable): string {
  return label_letter && label_number ? `${label_letter} ${label_number}` : name;
}

export const guestsLabel = (count: number) => `${count} ${count === 1 ? 'guest' : 'guests'}`;
