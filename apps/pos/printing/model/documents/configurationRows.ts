import { sumBy } from '@/lib/collections';
import { groupedTweakSummaries } from '@/tabs/model/summaries';
import type { TweakSelection } from '@/tabs/model/tabDraftItem';
import type { ReceiptRow } from '../receipt/receiptRow';
import { compactModifierRows, itemizedModifierRows, type ModifierRowEntry, pricedRow } from './modifierRows';

/** What was chosen on a line or nested item, with every name resolved. Tab lines and order rows both become this. */
export type PrintedConfiguration = { tweaks: TweakSelection[]; modifiers: PrintedModifier[]; note: string };

export type PrintedModifier = {
  groupKey: string;
  groupHeading: string;
  showsGroupInKitchen: boolean;
  name: string;
  quantity: number;
  unitPriceMinor: number;
  nested?: PrintedConfiguration & { addonMinor: number };
};

type Line = { quantity: number; currency: string; itemized: boolean };

/** The part of a nested item's add-on that its own rows do not show. */
function nestedSurcharge({ nested }: PrintedModifier): number {
  if (!nested) return 0;
  const shownBelow =
    sumBy(nested.modifiers, (each) => each.unitPriceMinor * each.quantity + (each.nested?.addonMinor ?? 0)) +
    sumBy(nested.tweaks, (tweak) => tweak.unitPriceMinor);
  return Math.max(0, nested.addonMinor - shownBelow);
}

function modifierEntry(modifier: PrintedModifier, line: Line, depth: number): ModifierRowEntry {
  const { quantity, name, nested } = modifier;
  return {
    key: modifier.groupKey,
    group: line.itemized || modifier.showsGroupInKitchen ? modifier.groupHeading : '',
    title: quantity > 1 ? `${quantity} x ${name}` : name,
    amount: (modifier.unitPriceMinor * quantity + nestedSurcharge(modifier)) * line.quantity,
    nestedRows: nested && configurationRows(nested, line, depth + 1),
  };
}

function configurationRows(configuration: PrintedConfiguration, line: Line, depth: number): ReceiptRow[] {
  const { tweaks, modifiers, note } = configuration;
  const modifierRows = line.itemized ? itemizedModifierRows : compactModifierRows;
  return [
    ...(line.itemized ? tweaks : groupedTweakSummaries(tweaks)).map((tweak) =>
      pricedRow(tweak.text, tweak.unitPriceMinor * line.quantity, line.currency, depth),
    ),
    ...modifierRows(
      modifiers.map((modifier) => modifierEntry(modifier, line, depth)),
      line.currency,
      depth,
    ),
    ...(note ? [{ text: `NOTE ${note}`, depth }] : []),
  ];
}

/** The rows under a line's title: compact for the kitchen, itemised for the customer. */
export function itemDetailRows(configuration: PrintedConfiguration, quantity: number, currency: string) {
  return {
    detailRows: configurationRows(configuration, { quantity, currency, itemized: false }, 1),
    customerDetailRows: configurationRows(configuration, { quantity, currency, itemized: true }, 1),
  };
}
