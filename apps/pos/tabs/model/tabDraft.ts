import { compareText } from '@/lib/collections';
import { isRecord } from '@/lib/json';
import { defaultOrderType, type Tab, type TabKind } from './tab';
import { restoredCampaignState, type TabDiscount, withoutCampaignDiscount } from './tabDiscount';
import type { TabDraftItem } from './tabDraftItem';
import type { DeliveryDetails, OrderType } from './tabTypes';

/** What staff can change on a tab, as it is saved: campaign discounts are folded into the lines. */
export type TabDraftContent = {
  kind: TabKind;
  items: TabDraftItem[];
  note: string;
  discount: TabDiscount | null;
  serviceChargeRemoved: boolean;
  /** By staff or by a free-delivery campaign. */
  deliveryFeeRemoved: boolean;
};

export type TabDraft = TabDraftContent & {
  fulfillmentType: OrderType;
  deliveryDetails: DeliveryDetails | null;
};

/** An order as the backend holds it: what a payment or a fire would take. */
export type StoredOrder = { tab: Tab; draft: TabDraft };

export type TabDraftSave = TabDraftContent & {
  tabId: string;
  staffId: string;
  discountAmountMinor: number;
  subtotalAmountMinor: number;
  serviceChargeAmountMinor: number;
  taxAmountMinor: number;
  totalAmountMinor: number;
};

/** Guests who order by QR code may leave out the lists of what they have not chosen. */
const NOTHING_CHOSEN = { variations: [], modifiers: [], tweaks: [] };

export function tabDraftFrom(answer: unknown): TabDraft {
  const draft: Partial<TabDraft> = isRecord(answer) ? answer : {};
  return {
    kind: draft.kind === 'standard' ? 'standard' : 'quick',
    fulfillmentType: draft.fulfillmentType ?? defaultOrderType(draft.kind),
    deliveryDetails: draft.deliveryDetails ?? null,
    discount: draft.discount ?? null,
    items: Array.isArray(draft.items) ? draft.items.map((line) => ({ ...NOTHING_CHOSEN, ...line })) : [],
    note: typeof draft.note === 'string' ? draft.note : '',
    deliveryFeeRemoved: draft.deliveryFeeRemoved === true,
    serviceChargeRemoved: draft.serviceChargeRemoved === true,
  };
}

/** A draft is read after its tab, so its order type and customer are the fresher ones. */
export function tabAsDrafted(tab: Tab, { fulfillmentType, deliveryDetails }: TabDraft): Tab {
  return { ...tab, fulfillmentType, deliveryDetails };
}

function withSortedKeys(_key: string, value: unknown): unknown {
  if (!isRecord(value)) return value;
  return Object.fromEntries(Object.entries(value).sort(([a], [b]) => compareText(a, b)));
}

function lineContent(line: TabDraftItem) {
  return {
    id: line.id,
    itemId: line.itemId,
    title: line.title.trim(),
    quantity: line.quantity,
    unitPriceMinor: line.unitPriceMinor,
    totalMinor: line.totalMinor,
    expedited: line.expedited ?? false,
    note: line.note || null,
    variations: line.variations,
    modifiers: line.modifiers,
    tweaks: line.tweaks,
    discount: line.discount ?? null,
    // A change of what is left out here would pass for saved.
  } satisfies Record<keyof TabDraftItem, unknown>;
}

/**
 * The same text for drafts in which staff have chosen the same, however the backend ordered or filled in their fields.
 * Campaigns are left out, for they begin and end by themselves, and so is the kind: it follows the order type, which no
 * save changes.
 */
export function draftFingerprint(draft: TabDraftContent): string {
  const content = {
    note: draft.note.trim(),
    discount: { campaignState: restoredCampaignState(draft.discount, draft.deliveryFeeRemoved) },
    serviceChargeRemoved: draft.serviceChargeRemoved,
    items: draft.items.map((line) => lineContent(withoutCampaignDiscount(line))),
  };
  return JSON.stringify(content, withSortedKeys);
}

export const isSameDraft = (a: TabDraftContent, b: TabDraftContent): boolean =>
  draftFingerprint(a) === draftFingerprint(b);
