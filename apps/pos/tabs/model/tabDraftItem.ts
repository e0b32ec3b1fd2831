import { randomBase36 } from '@/lib/randomText';
import type { KeywordPlacement } from '@/menu/model/menuSnapshot';
import type { LineDiscount } from './itemDiscount';

// These records are stored in drafts and in orders' configuration snapshots: their shapes are a format.

export type VariationSelection = {
  variationGroupId: string;
  variationId: string;
  /** Both may be given where an order was not taken at a till. */
  variationTitle?: string;
  groupTitle?: string;
};

/** One quick modifier, such as "No onion". */
export type TweakSelection = {
  /** The keyword; empty for a modifier chosen without one. */
  tweakId: string;
  /** Null for a standalone keyword. */
  modifierId: string | null;
  text: string;
  unitPriceMinor: number;
  keywordLabel?: string;
  keywordPlacement?: KeywordPlacement;
};

export type TabDraftItemModifier = {
  assignmentId: string;
  modifierId: string;
  groupId: string;
  groupTitle: string;
  groupSubtitle?: string | null;
  /** When false, summaries leave out the group title. Missing counts as true. */
  includeKeywordsInPrep?: boolean;
  modifierTitle: string;
  quantity: number;
  /** Never includes the nested item's add-on. */
  unitPriceMinor: number;
  nestedItem: NestedItem | null;
};

/** What was chosen of an item. */
export type ItemChoices = {
  variations: VariationSelection[];
  modifiers: TabDraftItemModifier[];
  tweaks: TweakSelection[];
  note: string | null;
};

/** The configuration of the menu item that stands behind a modifier, such as the burger in a meal. */
export type NestedItem = ItemChoices & {
  itemId: string;
  title: string;
  /** What the configuration costs above the item's base price. */
  addonMinor: number;
  summary: string;
};

/** One configured line of a tab. */
export type TabDraftItem = ItemChoices & {
  expedited?: boolean;
  id: string;
  itemId: string;
  title: string;
  quantity: number;
  /** Before the discount. */
  unitPriceMinor: number;
  /** After the discount. */
  totalMinor: number;
  discount?: LineDiscount | null;
};

export function newLineId(): string {
  return `${Date.now()}-${randomBase36()}`;
}
