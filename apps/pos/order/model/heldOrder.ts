import type { ItemDiscount } from '@/item-config/model/itemDiscount';
import type { TabDraftItem } from '@/item-config/model/tabDraftItem';
import { withoutCampaignDiscount } from './campaigns/campaignPricing';
import { restoredCampaignState } from './campaigns/tabDiscount';
import type { Tab, TabKind } from './tab';
import { type TabDraft, tabAsDrafted } from './tabDraft';

/** The order on the screen as staff made it: their own choices, before campaigns and charges. */
export type HeldOrder = {
  /** Null until the first line has opened one. */
  tab: Tab | null;
  kind: TabKind;
  lines: TabDraftItem[];
  note: string;
  /** Its amount was worked out when it was applied; later changes only cap it. */
  discount: ItemDiscount | null;
  promotionCode: string;
  serviceChargeRemoved: boolean;
  deliveryFeeRemoved: boolean;
};

export const EMPTY_ORDER: HeldOrder = {
  tab: null,
  kind: 'quick',
  lines: [],
  note: '',
  discount: null,
  promotionCode: '',
  serviceChargeRemoved: false,
  deliveryFeeRemoved: false,
};

/** Takes the campaigns back out of a saved draft, so that pricing it again does not double them. */
export function heldOrderOf(tab: Tab, draft: TabDraft): HeldOrder {
  const choices = restoredCampaignState(draft.discount, draft.deliveryFeeRemoved);
  return {
    tab: tabAsDrafted(tab, draft),
    kind: draft.kind,
    lines: draft.items.map(withoutCampaignDiscount),
    note: draft.note,
    discount: choices.manual,
    promotionCode: choices.promotionCode,
    serviceChargeRemoved: draft.serviceChargeRemoved,
    deliveryFeeRemoved: choices.deliveryFeeRemoved,
  };
}
