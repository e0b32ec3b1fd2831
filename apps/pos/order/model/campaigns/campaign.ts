export const REWARD_TYPES = [
  'percentage',
  'fixed',
  'fixed-price',
  'free-delivery',
  'buy-x-get-y',
  'free-item',
] as const;

export type RewardType = (typeof REWARD_TYPES)[number];

/** Weekdays run from 1 (Monday) to 7. A window that ends before it starts runs past midnight. */
export type CampaignWindow = { day_of_week: number; start_time: string; end_time: string };

/** A campaign's terms as the back office writes them. Unlike everywhere else, money is in major units. */
export type CampaignConfiguration = {
  name: string;
  coverage: string[];
  rewardType: RewardType;
  /** A percentage, the amount off, or the price of each unit. */
  rewardValue: number;
  maximumDiscount: number | null;
  minimumOrder: number;
  /** Restaurant-local days, both inclusive. */
  startsOn: string;
  endsOn: string | null;
  /** When there is one, even an empty one, `weekdays` is not read. */
  schedule: CampaignWindow[] | null;
  /** From 0 (Monday) to 6. */
  weekdays: number[];
  appliesTo: 'all' | 'items' | 'categories';
  targetIds: string[];
  /** "all", or the customer status that the campaign is limited to. */
  segment: string;
  usePromotionCodes: boolean;
  /** In capitals. */
  promotionCode: string | null;
  /** May be applied together with other campaigns and with manual discounts. */
  combinable: boolean;
  buyQuantity: number;
  giftQuantity: number;
  /** The gift is any covered unit. */
  giftAnyItem: boolean;
  /** The gift is another unit of the item bought. */
  giftSameItem: boolean;
  giftItemId: string | null;
};

export type Campaign = { id: string; configuration: CampaignConfiguration };

export const toMinor = (majorAmount: number): number => Math.round(majorAmount * 100);

export const percentOf = (amountMinor: number, percent: number): number =>
  Math.round((amountMinor * percent) / 100);
