import { sumBy } from '@/lib/collections';
import type { MenuSnapshot } from '@/menu/model/menuSnapshot';
import type { DiscountTotals } from '@/tabs/model/itemDiscount';
import { tabDiscountTotals } from '@/tabs/model/orderLines';
import { orderTaxMinor, taxLabelOf } from '@/tabs/model/orderTax';
import { serviceChargeLabelOf, serviceChargeMinor, serviceChargeOf } from '@/tabs/model/serviceCharge';
import { tabKindOf } from '@/tabs/model/tab';
import { campaignTabDiscount } from '@/tabs/model/tabDiscount';
import type { TabDraft, TabDraftContent } from '@/tabs/model/tabDraft';
import type { Campaign } from './campaigns/campaign';
import { type CampaignQuote, priceCampaigns } from './campaigns/campaignPricing';
import type { HeldOrder } from './heldOrder';

/** What an order's price depends on besides the order. */
export type PriceList = {
  /** Null while the menu is loading. */
  menu: MenuSnapshot | null;
  campaigns: readonly Campaign[];
  now: Date;
};

/** All amounts are in minor units. */
export type PricedOrder = {
  quote: CampaignQuote;
  /** The order as it is saved. */
  draft: TabDraftContent;
  /** The sum of the lines, after their own and their campaigns' discounts. */
  subtotalAmountMinor: number;
  /** The tab discount alone. */
  discountAmountMinor: number;
  /** The tab's and the lines' discounts together. */
  allDiscountsMinor: number;
  netSubtotalMinor: number;
  deliveryFeeMinor: number;
  serviceChargeConfigured: boolean;
  serviceChargeApplied: boolean;
  serviceChargeAmountMinor: number;
  serviceChargeLabel: string;
  taxAmountMinor: number;
  taxLabel: string;
  totalAmountMinor: number;
};

export function quoteOrder(order: HeldOrder, { menu, campaigns, now }: PriceList): CampaignQuote {
  if (order.sealedDraft) return quoteOfSavedDraft(order.sealedDraft);
  if (!menu) return { items: order.lines, deliveryDiscount: 0, applied: [] };
  const customer = order.tab?.deliveryDetails;
  return priceCampaigns(campaigns, menu, order.lines, {
    now,
    delivery: order.tab?.fulfillmentType === 'delivery',
    deliveryFeeMinor: order.deliveryFeeRemoved ? 0 : (customer?.deliveryFeeMinor ?? 0),
    customerStatus: customer?.customerStatus,
    promotionCode: order.promotionCode,
    // A table's discount ends no campaign: its guests have seen the bill.
    manualDiscountMinor: order.discount?.isOfTable ? 0 : (order.discount?.amountMinor ?? 0),
  });
}

/** What a tab discount is taken from. Any such discount ends the campaigns that do not combine, so they are left out. */
export function tabDiscountBasis(order: HeldOrder, priceList: PriceList): DiscountTotals {
  const discount = { mode: 'amount', value: 1, amountMinor: 1, excludeModifiers: false } as const;
  return tabDiscountTotals(quoteOrder({ ...order, discount }, priceList).items);
}

/** The quote that a draft was saved with, for charging it without applying the campaigns again. */
export function quoteOfSavedDraft(draft: TabDraft): CampaignQuote {
  const isFreeByCampaign = draft.deliveryFeeRemoved && !draft.discount?.campaignState?.deliveryFeeRemoved;
  const deliveryDiscount = isFreeByCampaign ? (draft.deliveryDetails?.deliveryFeeMinor ?? 0) : 0;
  return { items: draft.items, applied: [], deliveryDiscount };
}

function priceDraft(order: HeldOrder, quote: CampaignQuote, menu: MenuSnapshot | null): PricedOrder {
  const { tab, note, serviceChargeRemoved } = order;
  const { items, deliveryDiscount } = quote;
  const deliveryFeeRemoved = order.deliveryFeeRemoved || deliveryDiscount > 0;
  const discount = campaignTabDiscount(
    order.discount,
    items,
    order.deliveryFeeRemoved,
    order.promotionCode,
    deliveryDiscount,
  );

  const subtotalAmountMinor = sumBy(items, (line) => line.totalMinor);
  const discountAmountMinor = discount?.amountMinor ?? 0;
  const netSubtotalMinor = Math.max(0, subtotalAmountMinor - discountAmountMinor);

  const serviceCharge = serviceChargeOf(menu?.restaurant);
  const serviceChargeAmountMinor = serviceChargeRemoved
    ? 0
    : serviceChargeMinor(netSubtotalMinor, serviceCharge);
  const isFeeCharged = tab?.fulfillmentType === 'delivery' && !deliveryFeeRemoved;
  const deliveryFeeMinor = isFeeCharged ? (tab.deliveryDetails?.deliveryFeeMinor ?? 0) : 0;
  const taxAmountMinor = menu ? orderTaxMinor(items, netSubtotalMinor, menu) : 0;
  const addedTaxMinor = menu?.restaurant.tax_inclusive_pricing ? 0 : taxAmountMinor;

  return {
    quote,
    draft: {
      kind: tabKindOf(tab?.fulfillmentType),
      items,
      note,
      discount,
      serviceChargeRemoved,
      deliveryFeeRemoved,
    },
    subtotalAmountMinor,
    discountAmountMinor,
    allDiscountsMinor: discountAmountMinor + sumBy(items, (line) => line.discount?.amountMinor ?? 0),
    netSubtotalMinor,
    deliveryFeeMinor,
    serviceChargeConfigured: serviceCharge !== null,
    serviceChargeApplied: serviceCharge !== null && !serviceChargeRemoved,
    serviceChargeAmountMinor,
    serviceChargeLabel: serviceChargeLabelOf(serviceCharge),
    taxAmountMinor,
    taxLabel: taxLabelOf(menu?.restaurant),
    totalAmountMinor: netSubtotalMinor + deliveryFeeMinor + serviceChargeAmountMinor + addedTaxMinor,
  };
}

/** A sealed order keeps its stored amounts, whatever has become of the campaigns, the taxes and the service charge. */
export function priceOrder(order: HeldOrder, quote: CampaignQuote, menu: MenuSnapshot | null): PricedOrder {
  const priced = priceDraft(order, quote, menu);
  const { tab, sealedDraft } = order;
  if (!tab || !sealedDraft) return priced;
  return {
    ...priced,
    draft: { ...sealedDraft, items: quote.items },
    serviceChargeAmountMinor: tab.serviceChargeAmount,
    taxAmountMinor: tab.taxAmount,
    totalAmountMinor: tab.totalAmount,
  };
}
