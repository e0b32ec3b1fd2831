import { randomBase36 } from '@/lib/randomText';
import type { KeywordPlacement } from '@/menu/model/menuSnapshot';
import type { LineDiscount } from './itemDiscount';

// These records are stored in drafts and in orders' configuration snapshots: their shapes are a format.

export type VariationSelection = { variationGroupId: string; variationId: string };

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

/** The configuration of the menu item that stands behind a modifier, such as the burger in a meal. */
export type NestedItem = {
  itemId: string;
  title: string;
  /** What the configuration costs above the item's base price. */
  addonMinor: number;
  note: string | null;
  summary: string;
  variations: VariationSelection[];
  modifiers: TabDraftItemModifier[];
  tweaks: TweakSelection[];
};

/** One configured line of a tab. */
export type TabDraftItem = {
  expedited?: boolean;
  id: string;
  itemId: string;
  title: string;
  quantity: number;
  /** Before the discount. */
  unitPriceMinor: number;
  /** After the discount. */
  totalMinor: number;
  variations: VariationSelection[];
  modifiers: TabDraftItemModifier[];
  note: string | null;
  tweaks: TweakSelection[];
  discount?: LineDiscount | null;
};

export function newLineId(): string {
  return `${Date.now()}-${randomBase36()}`;
}
