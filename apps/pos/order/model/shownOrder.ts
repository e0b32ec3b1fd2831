import type { TabDraftItem } from '@/item-config/model/tabDraftItem';
import type { OrderCarouselPage } from './carouselOrder';
import type { PricedOrder } from './orderPricing';
import type { Tab, TabKind } from './tab';
import { tabAsDrafted } from './tabDraft';

/** An order as the order panel and the customer's screen show it. */
export type ShownOrder = {
  tab: Tab | null;
  tabKind: TabKind;
  tabItems: TabDraftItem[];
  note: string;
  discountMinor: number;
  deliveryFeeRemoved: boolean;
  serviceChargeConfigured: boolean;
  serviceChargeApplied: boolean;
  serviceChargeAmountMinor: number;
  serviceChargeLabel: string;
  totalMinor: number;
};

export function shownOrderOf(tab: Tab | null, priced: PricedOrder): ShownOrder {
  return {
    tab,
    tabKind: priced.draft.kind,
    tabItems: priced.draft.items,
    note: priced.draft.note,
    discountMinor: priced.discountAmountMinor,
    deliveryFeeRemoved: priced.draft.deliveryFeeRemoved,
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
  return {
    ...setting,
    tab: tabAsDrafted(tab, draft),
    tabKind: draft.kind,
    tabItems: draft.items,
    note: draft.note,
    discountMinor: draft.discount?.amountMinor ?? 0,
    deliveryFeeRemoved: draft.deliveryFeeRemoved,
    serviceChargeApplied: setting.serviceChargeConfigured && !draft.serviceChargeRemoved,
    serviceChargeAmountMinor: tab.serviceChargeAmount,
    totalMinor: tab.totalAmount,
  };
}
