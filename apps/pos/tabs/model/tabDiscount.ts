import { sumBy } from '@/lib/collections';
import type { ItemDiscount } from './itemDiscount';
import type { TabDraftItem } from './tabDraftItem';

/** What staff themselves chose, kept apart from what campaigns and the order's present dishes made of it. */
export type CampaignState = {
  manual: ItemDiscount | null;
  deliveryFeeRemoved: boolean;
  promotionCode: string;
};

/** The tab-level discount as a draft stores it. */
export type TabDiscount = ItemDiscount & { campaignState?: CampaignState };

const NOTHING_OFF: ItemDiscount = { mode: 'amount', value: 0, amountMinor: 0, excludeModifiers: false };

export function campaignTabDiscount(
  manual: ItemDiscount | null,
  pricedLines: readonly TabDraftItem[],
  deliveryFeeRemoved: boolean,
  promotionCode: string,
  deliveryDiscount: number,
): TabDiscount | null {
  const subtotal = sumBy(pricedLines, (line) => line.totalMinor);
  const capped = manual && { ...manual, amountMinor: Math.min(manual.amountMinor, subtotal) };
  const isAsChosen =
    deliveryDiscount === 0 &&
    promotionCode === '' &&
    capped?.amountMinor === manual?.amountMinor &&
    !pricedLines.some((line) => line.discount?.campaign);
  if (isAsChosen) return capped;
  return { ...(capped ?? NOTHING_OFF), campaignState: { manual, deliveryFeeRemoved, promotionCode } };
}

/** Staff's own choices in a saved draft, whose own fields may include the work of campaigns. */
export function restoredCampaignState(
  saved: TabDiscount | null | undefined,
  deliveryFeeRemoved: boolean,
): CampaignState {
  return { manual: saved ?? null, deliveryFeeRemoved, promotionCode: '', ...saved?.campaignState };
}

/** The line as staff entered it. */
export function withoutCampaignDiscount(line: TabDraftItem): TabDraftItem {
  if (!line.discount?.campaign) return line;
  const { manual } = line.discount.campaign;
  const totalMinor = Math.max(0, line.unitPriceMinor * line.quantity - (manual?.amountMinor ?? 0));
  return { ...line, discount: manual, totalMinor };
}
