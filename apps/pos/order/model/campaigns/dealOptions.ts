import { oncePerRecord } from '@/lib/collections';
import type { ItemsById } from '@/menu/model/configurableItem';
import type { CardOffer, DealIcon } from '@/menu/model/itemCardView';
import type { MenuSnapshot } from '@/menu/model/menuSnapshot';
import { type CategoryView, getMenuItemViews, type ItemView, menuItemRow } from '@/menu/model/menuViews';
import { type Campaign, type CampaignConfiguration, percentOf, type RewardType, toMinor } from './campaign';
import { campaignItemIds, campaignTitle, type MoneyFormatter, namesGiftItem } from './campaignRules';

/** A running campaign as the Deals page lists it. */
export type DealOption = Campaign & {
  title: string;
  subtitle: string;
  /** What the deal covers on the menu shown. */
  items: ItemView[];
  /** The icon key of the one category that the deal is about. */
  imageUrl: string | null;
  icon: DealIcon;
};

const ICONS: Record<RewardType, DealIcon> = {
  percentage: 'sale',
  fixed: 'sale',
  'fixed-price': 'sale',
  'buy-x-get-y': 'ticket',
  'free-item': 'gift',
  'free-delivery': 'delivery',
};

const isGiveaway = ({ rewardType }: CampaignConfiguration) =>
  rewardType === 'free-item' || rewardType === 'free-delivery';

function dealItems(terms: CampaignConfiguration, snapshot: MenuSnapshot, menuItems: ItemView[]): ItemView[] {
  const giftId = namesGiftItem(terms) ? terms.giftItemId : null;
  const covered = terms.rewardType === 'free-item' ? null : campaignItemIds(terms, snapshot);
  return menuItems.filter(({ id }) => id === giftId || covered?.has(id));
}

function targetCategories({ appliesTo, targetIds }: CampaignConfiguration, snapshot: MenuSnapshot) {
  return appliesTo === 'categories' ? snapshot.categories.filter(({ id }) => targetIds.includes(id)) : [];
}

function dealSubtitle(terms: CampaignConfiguration, snapshot: MenuSnapshot): string {
  const titleOf = (itemId: string | null | undefined) => menuItemRow(snapshot, itemId ?? '')?.title;
  if (terms.rewardType === 'free-delivery') return 'Delivery orders';
  if (terms.rewardType === 'free-item') return titleOf(terms.giftItemId) ?? 'Gift item';

  const categories = targetCategories(terms, snapshot);
  if (categories.length > 0) return categories.map(({ title }) => title).join(', ');
  if (terms.appliesTo === 'all') return 'All items';
  if (terms.targetIds.length === 1) return titleOf(terms.targetIds[0]) ?? 'Selected items';
  return `${terms.targetIds.length} items`;
}

function dealImage(terms: CampaignConfiguration, snapshot: MenuSnapshot): string | null {
  if (isGiveaway(terms) || terms.targetIds.length !== 1) return null;
  return targetCategories(terms, snapshot)[0]?.image_url ?? null;
}

/** Those of the running campaigns that have something to offer on the menu shown. */
export function campaignOptions(
  running: readonly Campaign[],
  snapshot: MenuSnapshot,
  categories: readonly CategoryView[],
  itemsById: ItemsById,
  formatMoney: MoneyFormatter,
  isDelivery: boolean,
): DealOption[] {
  if (running.length === 0) return [];
  const menuItems = getMenuItemViews(snapshot, categories, itemsById);
  return running.flatMap((campaign) => {
    const terms = campaign.configuration;
    if (terms.rewardType === 'free-delivery' && !isDelivery) return [];
    const items = dealItems(terms, snapshot, menuItems);
    if (items.length === 0) return [];
    return {
      ...campaign,
      title: campaignTitle(terms, formatMoney),
      subtitle: dealSubtitle(terms, snapshot),
      items,
      imageUrl: dealImage(terms, snapshot),
      icon: ICONS[terms.rewardType],
    };
  });
}

const itemIdsOf = oncePerRecord((deal: DealOption) => new Set(deal.items.map((item) => item.id)));

/** A reduction of the whole order would only put the same badge on every card. */
function showsOnCards(terms: CampaignConfiguration): boolean {
  const reducesWholeOrder = terms.appliesTo === 'all' && ['percentage', 'fixed'].includes(terms.rewardType);
  return !isGiveaway(terms) && !reducesWholeOrder;
}

/** A card promises a lower price only when every customer is sure to get it. */
function cardPrice(terms: CampaignConfiguration, priceMinor: number): number {
  const conditional =
    terms.usePromotionCodes ||
    terms.segment !== 'all' ||
    terms.minimumOrder > 0 ||
    terms.maximumDiscount !== null;
  if (conditional) return priceMinor;
  if (terms.rewardType === 'fixed-price') return toMinor(terms.rewardValue);
  if (terms.rewardType === 'percentage')
    return Math.max(0, priceMinor - percentOf(priceMinor, terms.rewardValue));
  return priceMinor;
}

/** The badge of the deal that lowers the price most, or else of the first deal on the item. */
export function campaignCardOffer(item: ItemView, deals: readonly DealOption[]): CardOffer {
  let offer: CardOffer = {};
  for (const deal of deals) {
    if (!showsOnCards(deal.configuration) || !itemIdsOf(deal).has(item.id)) continue;
    const price = cardPrice(deal.configuration, item.priceMinor);
    if (price < (offer.discountedPriceMinor ?? item.priceMinor)) {
      offer = { dealLabel: deal.title, discountedPriceMinor: price };
    }
    offer.dealLabel ??= deal.title;
  }
  return offer;
}
