import { formatMinorCurrency } from '@/lib/currencyFormatting';
import type { ReceiptRow } from '../receipt/receiptRow';

export type ModifierRowEntry = {
  /** Tells one modifier group from the next. */
  key: string;
  /** The group's heading; empty where none is printed. */
  group: string;
  title: string;
  /** For the whole line, in minor units. */
  amount: number;
  /** Present, though perhaps empty, exactly when the modifier is itself an item. */
  nestedRows?: ReceiptRow[];
};

export function pricedRow(text: string, amount: number, currency: string, depth: number): ReceiptRow {
  return amount ? { text, right: formatMinorCurrency(amount, currency), depth } : { text, depth };
}

function sameGroup(a: ModifierRowEntry, b: ModifierRowEntry): boolean {
  return a.key === b.key && a.group === b.group;
}

/** Neighbours of one group share a run when both are plain choices, or both items without details. */
function compactRuns(entries: ModifierRowEntry[]): [ModifierRowEntry, ...ModifierRowEntry[]][] {
  const runs: [ModifierRowEntry, ...ModifierRowEntry[]][] = [];
  for (const entry of entries) {
    const run = runs.at(-1);
    const details = entry.nestedRows?.length;
    if (run && sameGroup(run[0], entry) && !details && run[0].nestedRows?.length === details) run.push(entry);
    else runs.push([entry]);
  }
  return runs;
}

/** For the kitchen: the plain choices of a group share one line and one price. */
export function compactModifierRows(entries: ModifierRowEntry[], currency: string, depth: number) {
  return compactRuns(entries).flatMap((run): ReceiptRow[] => {
    const [{ group, nestedRows }] = run;
    if (nestedRows) {
      return [
        ...(group ? [{ text: group, groupStart: true, depth }] : []),
        ...run.map((entry) => pricedRow(entry.title, entry.amount, currency, depth)),
        ...nestedRows,
      ];
    }
    const titles = run.map((entry) => entry.title).join(', ');
    const amount = run.reduce((sum, entry) => sum + entry.amount, 0);
    const row = pricedRow(group ? `${group} ${titles}` : titles, amount, currency, depth);
    return [{ ...row, groupStart: group !== '' }];
  });
}

/** For the customer: every choice on its own priced line, under its group's heading. */
export function itemizedModifierRows(entries: ModifierRowEntry[], currency: string, depth: number) {
  return entries.flatMap((entry, index): ReceiptRow[] => {
    const previous = entries[index - 1];
    const continuesGroup = previous && sameGroup(previous, entry) && !previous.nestedRows?.length;
    return [
      ...(entry.group && !continuesGroup ? [{ text: entry.group, bold: true, groupStart: true, depth }] : []),
      pricedRow(entry.title, entry.amount, currency, depth),
      ...(entry.nestedRows ?? []),
    ];
  });
}
