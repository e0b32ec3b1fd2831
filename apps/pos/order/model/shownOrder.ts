import type { Tab } from '@/tabs/model/tab';
import { type TabDraftContent, tabAsDrafted } from '@/tabs/model/tabDraft';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';
import type { OrderCarouselPage } from './carouselOrder';
import { type PricedOrder, quoteOfSavedDraft } from './orderPricing';

/** An order as the order panel and the customer's screen show it. */
export type ShownOrder = {
  tab: Tab | null;
  tabItems: TabDraftItem[];
  note: string;
  discountMinor: number;
  /** Null once staff have waived it. A campaign's free delivery is 0, for staff cannot put that fee back. */
  deliveryFeeMinor: number | null;
  serviceChargeConfigured: boolean;
  serviceChargeApplied: boolean;
  serviceChargeAmountMinor: number;
  serviceChargeLabel: string;
  totalMinor: number;
};

function shownDeliveryFee(tab: Tab | null, draft: TabDraftContent, discountMinor: number) {
  if (!draft.deliveryFeeRemoved) return tab?.deliveryDetails?.deliveryFeeMinor ?? 0;
  return discountMinor > 0 ? 0 : null;
}

export function shownOrderOf(tab: Tab | null, priced: PricedOrder): ShownOrder {
  return {
    tab,
    tabItems: priced.draft.items,
    note: priced.draft.note,
    discountMinor: priced.discountAmountMinor,
    deliveryFeeMinor: shownDeliveryFee(tab, priced.draft, priced.quote.deliveryDiscount),
    serviceChargeConfigured: priced.serviceChargeConfigured,
    serviceChargeApplied: priced.serviceChargeApplied,
    serviceChargeAmountMinor: priced.serviceChargeAmountMinor,
    serviceChargeLabel: priced.serviceChargeLabel,
    totalMinor: priced.totalAmountMinor,
  };
}

export type ServiceChargeSetting = Pick<ShownOrder, 'serviceChargeConfigured' | 'serviceChargeLabel'>;

/** A neighbouring order, at the amounts it was last saved with. */
export function previewOrderOf({ tab, draft }: OrderCarouselPage, setting: ServiceChargeSetting): ShownOrder {
  const drafted = tabAsDrafted(tab, draft);
  return {
    ...setting,
    tab: drafted,
    tabItems: draft.items,
    note: draft.note,
    discountMinor: draft.discount?.amountMinor ?? 0,
    deliveryFeeMinor: shownDeliveryFee(drafted, draft, quoteOfSavedDraft(draft).deliveryDiscount),
    serviceChargeApplied: setting.serviceChargeConfigured && !draft.serviceChargeRemoved,
    serviceChargeAmountMinor: tab.serviceChargeAmount,
    totalMinor: tab.totalAmount,
  };
}
