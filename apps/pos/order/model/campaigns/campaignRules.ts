import { oncePerRecord } from '@/lib/collections';
import { isoWeekday, wallClock } from '@/lib/zonedTime';
import type { MenuSnapshot } from '@/menu/model/menuSnapshot';
import { categoryItemIds } from '@/menu/model/menuViews';
import { type Campaign, type CampaignConfiguration, type CampaignWindow, toMinor } from './campaign';

export type MoneyFormatter = (amountMinor: number) => string;

function inWindow(window: CampaignWindow, weekday: number, time: string): boolean {
  const { day_of_week: day, start_time: start, end_time: end } = window;
  if (start === end) return weekday === day;
  if (start < end) return weekday === day && time >= start && time < end;
  return (weekday === day && time >= start) || (weekday === (day % 7) + 1 && time < end);
}

function campaignActive(terms: CampaignConfiguration, date: string, weekday: number, time: string): boolean {
  const { coverage, startsOn, endsOn, schedule, weekdays } = terms;
  if (!coverage.includes('pos') || date < startsOn || (endsOn && date > endsOn)) return false;
  return schedule
    ? schedule.some((window) => inWindow(window, weekday, time))
    : weekdays.includes(weekday - 1);
}

/** The campaigns that run at an instant, by the restaurant's calendar and clock. */
export function activeCampaigns(
  campaigns: readonly Campaign[],
  timeZone: string,
  now: Date | number,
): Campaign[] {
  const { date, time } = wallClock(now, timeZone);
  const weekday = isoWeekday(date);
  return campaigns.filter(({ configuration }) => campaignActive(configuration, date, weekday, time));
}

function coveredItemIds({ appliesTo, targetIds }: CampaignConfiguration, snapshot: MenuSnapshot): string[] {
  if (appliesTo === 'all') return snapshot.items.map((item) => item.id);
  return appliesTo === 'items' ? targetIds : targetIds.flatMap((id) => categoryItemIds(snapshot, id));
}

// Pricing asks again at every tap, while the menu and the campaigns seldom change.
const coverageIn = oncePerRecord((snapshot: MenuSnapshot) =>
  oncePerRecord((terms: CampaignConfiguration) => new Set(coveredItemIds(terms, snapshot))),
);

export function campaignItemIds(terms: CampaignConfiguration, snapshot: MenuSnapshot): ReadonlySet<string> {
  return coverageIn(snapshot)(terms);
}

/** Whether the reward is the item `giftItemId`, rather than money or more of what was bought. */
export function namesGiftItem({ rewardType, giftAnyItem, giftSameItem }: CampaignConfiguration): boolean {
  return rewardType === 'free-item' || (rewardType === 'buy-x-get-y' && !giftAnyItem && !giftSameItem);
}

function multibuyTitle(terms: CampaignConfiguration): string {
  const { appliesTo, targetIds, giftItemId, buyQuantity, giftQuantity } = terms;
  const givesItsOnlyTarget = appliesTo === 'items' && targetIds.length === 1 && targetIds[0] === giftItemId;
  return !namesGiftItem(terms) || givesItsOnlyTarget
    ? `${buyQuantity + giftQuantity} for ${buyQuantity}`
    : `Buy ${buyQuantity}, get ${giftQuantity}`;
}

export function campaignTitle(terms: CampaignConfiguration, formatMoney: MoneyFormatter): string {
  switch (terms.rewardType) {
    case 'percentage':
      return `${terms.rewardValue}% off`;
    case 'fixed':
      return `${formatMoney(toMinor(terms.rewardValue))} off`;
    case 'fixed-price':
      return `${formatMoney(toMinor(terms.rewardValue))} each`;
    case 'free-delivery':
      return 'Free delivery';
    case 'free-item':
      return 'Free gift';
    case 'buy-x-get-y':
      return multibuyTitle(terms);
  }
}
