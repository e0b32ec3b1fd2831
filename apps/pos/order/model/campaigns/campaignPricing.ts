import { indexById, sumBy } from '@/lib/collections';
import type { MenuSnapshot } from '@/menu/model/menuSnapshot';
import type { AppliedCampaign } from '@/tabs/model/itemDiscount';
import { withoutCampaignDiscount } from '@/tabs/model/tabDiscount';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';
import { type Campaign, toMinor } from './campaign';
import { allocate, deduct, type OpenOrder } from './campaignAllocation';
import { activeCampaigns, campaignItemIds } from './campaignRules';

export type CampaignPricingOptions = {
  now: Date | number;
  delivery: boolean;
  /** 0 when staff removed the fee. */
  deliveryFeeMinor: number;
  customerStatus?: string | null;
  /** As typed. */
  promotionCode: string;
  /** The amount of the manual tab discount. */
  manualDiscountMinor: number;
};

export type CampaignQuote = {
  /** In the order of application. */
  applied: AppliedCampaign[];
  deliveryDiscount: number;
  items: TabDraftItem[];
};

const byId = (a: { id: string }, b: { id: string }) => Number(a.id > b.id) - Number(a.id < b.id);

const manualAmount = (line: TabDraftItem) => line.discount?.amountMinor ?? 0;

/** To everything downstream, the manual and campaign amounts together are one ordinary discount. */
function withCampaignDiscount(
  line: TabDraftItem,
  amountMinor: number,
  applied: AppliedCampaign[],
): TabDraftItem {
  const together = manualAmount(line) + amountMinor;
  return {
    ...line,
    totalMinor: line.totalMinor - amountMinor,
    discount: {
      mode: 'amount',
      value: together,
      amountMinor: together,
      excludeModifiers: false,
      campaign: { manual: line.discount ?? null, amountMinor, applied },
    },
  };
}

function eligibleCampaigns(campaigns: Campaign[], lines: TabDraftItem[], options: CampaignPricingOptions) {
  const subtotal = sumBy(lines, (line) => line.totalMinor);
  const hasManualDiscount = options.manualDiscountMinor + sumBy(lines, manualAmount) > 0;
  const code = options.promotionCode.trim().toUpperCase();
  return campaigns.filter(
    ({ configuration: terms }) =>
      subtotal >= toMinor(terms.minimumOrder) &&
      (terms.segment === 'all' || terms.segment === options.customerStatus) &&
      (!terms.usePromotionCodes || (code !== '' && terms.promotionCode === code)) &&
      (terms.combinable || !hasManualDiscount),
  );
}

/** A typed code comes first, then whatever saves the customer most on its own. */
function inOrderOfApplication(campaigns: Campaign[], savingOf: (campaign: Campaign) => number): Campaign[] {
  const coded = (campaign: Campaign) => Number(campaign.configuration.usePromotionCodes);
  return campaigns
    .map((campaign) => ({ ...campaign, saving: savingOf(campaign) }))
    .filter(({ saving }) => saving > 0)
    .sort((a, b) => coded(b) - coded(a) || b.saving - a.saving || byId(a, b));
}

/** Prices from the lines as staff entered them, so pricing an already priced order changes nothing. */
export function priceCampaigns(
  campaigns: readonly Campaign[],
  snapshot: MenuSnapshot,
  pricedLines: readonly TabDraftItem[],
  options: CampaignPricingOptions,
): CampaignQuote {
  const lines = pricedLines.map(withoutCampaignDiscount);
  const deliveryFeeMinor = options.delivery ? options.deliveryFeeMinor : 0;
  const order: OpenOrder = {
    deliveryFeeMinor,
    lines: lines
      .map(({ id, itemId, totalMinor, quantity }) => ({
        id,
        itemId,
        remainingMinor: totalMinor,
        remainingUnits: quantity,
      }))
      .sort(byId),
  };
  const allocationOf = ({ configuration }: Campaign) =>
    allocate(configuration, campaignItemIds(configuration, snapshot), order);

  const running = activeCampaigns(campaigns, snapshot.restaurant.timezone, options.now);
  const eligible = eligibleCampaigns(running, lines, options);
  const applied: AppliedCampaign[] = [];
  for (const campaign of inOrderOfApplication(eligible, (each) => allocationOf(each).totalMinor)) {
    const { name, combinable } = campaign.configuration;
    if (applied.length > 0 && !combinable) continue;
    const allocation = allocationOf(campaign);
    if (allocation.totalMinor === 0) continue;
    deduct(order, allocation);
    applied.push({ id: campaign.id, name, amountMinor: allocation.totalMinor });
    if (!combinable) break;
  }

  const openLines = indexById(order.lines);
  return {
    applied,
    deliveryDiscount: deliveryFeeMinor - order.deliveryFeeMinor,
    items: lines.map((line) => {
      const taken = line.totalMinor - (openLines.get(line.id)?.remainingMinor ?? line.totalMinor);
      return taken > 0 ? withCampaignDiscount(line, taken, applied) : line;
    }),
  };
}
