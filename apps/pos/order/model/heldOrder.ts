import { sameJson } from '@/lib/json';
import type { ItemDiscount } from '@/tabs/model/itemDiscount';
import { isSealed, type Tab } from '@/tabs/model/tab';
import { restoredCampaignState, withoutCampaignDiscount } from '@/tabs/model/tabDiscount';
import { type TabDraft, tabAsDrafted } from '@/tabs/model/tabDraft';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';

/** The order on the screen as staff made it: their own choices, before campaigns and charges. */
export type HeldOrder = {
  /** Null until the first line has opened one. */
  tab: Tab | null;
  lines: TabDraftItem[];
  note: string;
  /** Its amount was worked out when it was applied; later changes only cap it. */
  discount: ItemDiscount | null;
  promotionCode: string;
  serviceChargeRemoved: boolean;
  deliveryFeeRemoved: boolean;
  /** The stored draft of a sealed tab, which is shown and charged as it stands. */
  sealedDraft: TabDraft | null;
};

export const EMPTY_ORDER: HeldOrder = {
  tab: null,
  lines: [],
  note: '',
  discount: null,
  promotionCode: '',
  serviceChargeRemoved: false,
  deliveryFeeRemoved: false,
  sealedDraft: null,
};

/** Takes the campaigns back out of a saved draft, so that pricing it again does not double them. */
export function heldOrderOf(tab: Tab, draft: TabDraft): HeldOrder {
  const choices = restoredCampaignState(draft.discount, draft.deliveryFeeRemoved);
  return {
    tab: tabAsDrafted(tab, draft),
    lines: draft.items.map(withoutCampaignDiscount),
    note: draft.note,
    discount: choices.manual,
    promotionCode: choices.promotionCode,
    serviceChargeRemoved: draft.serviceChargeRemoved,
    deliveryFeeRemoved: choices.deliveryFeeRemoved,
    sealedDraft: isSealed(tab) ? draft : null,
  };
}

/** What other calls and other screens change on a tab: its table, its type and its customer. */
function detailsOf(tab: Tab) {
  const { displayName, sessionTicketNumber, tableSessionId, guestCount, ticketCount } = tab;
  const { fulfillmentType, deliveryDetails, savedFulfillmentDetails } = tab;
  return {
    displayName,
    sessionTicketNumber,
    tableSessionId,
    guestCount,
    ticketCount,
    fulfillmentType,
    deliveryDetails,
    savedFulfillmentDetails,
  };
}

/** The order with the details of a newer row of its tab. Staff's own choices stay. */
export function withTabDetails(order: HeldOrder, news: Tab): HeldOrder {
  const { tab } = order;
  if (tab?.id !== news.id || Date.parse(news.updatedAt) < Date.parse(tab.updatedAt)) return order;
  // It has been taken back from the kitchen.
  if (order.sealedDraft && !isSealed(news)) return heldOrderOf(news, order.sealedDraft);
  if (sameJson(detailsOf(tab), detailsOf(news))) return order;
  const isConverted = news.fulfillmentType !== tab.fulfillmentType;
  return {
    ...order,
    tab: { ...tab, ...detailsOf(news), updatedAt: news.updatedAt },
    ...(isConverted && { deliveryFeeRemoved: false }),
  };
}
