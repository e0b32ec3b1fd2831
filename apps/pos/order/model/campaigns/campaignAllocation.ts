import { groupBy, sumBy } from '@/lib/collections';
import { type CampaignConfiguration, percentOf, toMinor } from './campaign';
import { namesGiftItem } from './campaignRules';

/** What earlier campaigns have left of a line. */
export type OpenLine = { id: string; itemId: string; remainingMinor: number; remainingUnits: number };

/** What earlier campaigns have left of the order. The lines are in id order, which settles every tie. */
export type OpenOrder = { lines: OpenLine[]; deliveryFeeMinor: number };

type LineShare = { line: OpenLine; amountMinor: number; giftedUnits: number };

export type Allocation = { shares: LineShare[]; deliveryMinor: number; totalMinor: number };

const unitsOf = (lines: OpenLine[]) => sumBy(lines, (line) => line.remainingUnits);
const amountOf = (lines: OpenLine[]) => sumBy(lines, (line) => line.remainingMinor);

/** No maximum and a maximum of 0 both mean that there is no cap. */
const capOf = ({ maximumDiscount }: CampaignConfiguration) =>
  maximumDiscount ? toMinor(maximumDiscount) : Infinity;

/** Makes the cheapest units free. */
function giveAway(units: number, lines: OpenLine[]): LineShare[] {
  const unitPrice = (line: OpenLine) => line.remainingMinor / Math.max(1, line.remainingUnits);
  const shares: LineShare[] = [];
  let unitsLeft = units;
  for (const line of [...lines].sort((a, b) => unitPrice(a) - unitPrice(b))) {
    const giftedUnits = Math.min(unitsLeft, line.remainingUnits);
    if (giftedUnits === 0 || line.remainingMinor === 0) continue;
    const amountMinor = Math.floor((line.remainingMinor * giftedUnits) / line.remainingUnits);
    shares.push({ line, amountMinor, giftedUnits });
    unitsLeft -= giftedUnits;
  }
  return shares;
}

function giftShares(terms: CampaignConfiguration, covered: OpenLine[], lines: OpenLine[]): LineShare[] {
  const { buyQuantity: buy, giftQuantity: gift } = terms;
  const inWholeSets = (units: number) => Math.floor(units / (buy + gift)) * gift;
  // An unfinished set still earns the gifts that are already on the order.
  const inAllSets = (units: number) => inWholeSets(units) + Math.max(0, (units % (buy + gift)) - buy);

  if (!namesGiftItem(terms)) {
    if (terms.giftAnyItem) return giveAway(inWholeSets(unitsOf(covered)), covered);
    const perItem = [...groupBy(covered, (line) => line.itemId).values()];
    return perItem.flatMap((itemLines) => giveAway(inAllSets(unitsOf(itemLines)), itemLines));
  }

  const isGift = (line: OpenLine) => line.itemId === terms.giftItemId;
  const giftLines = lines.filter(isGift);
  if (terms.rewardType === 'free-item') return giveAway(gift, giftLines);
  const bought = unitsOf(covered);
  return giveAway(covered.some(isGift) ? inAllSets(bought) : Math.floor(bought / buy) * gift, giftLines);
}

function fixedPriceShares(terms: CampaignConfiguration, covered: OpenLine[]): LineShare[] {
  let capLeft = capOf(terms);
  return covered.map((line) => {
    const abovePrice = line.remainingMinor - toMinor(terms.rewardValue) * line.remainingUnits;
    const amountMinor = Math.min(capLeft, Math.max(0, abovePrice));
    capLeft -= amountMinor;
    return { line, amountMinor, giftedUnits: 0 };
  });
}

/** Each line takes its part of what is left, so the shares add up to the penny. */
function proportionalShares(terms: CampaignConfiguration, covered: OpenLine[]): LineShare[] {
  let basisLeft = amountOf(covered);
  const reward =
    terms.rewardType === 'percentage' ? percentOf(basisLeft, terms.rewardValue) : toMinor(terms.rewardValue);
  let rewardLeft = Math.min(basisLeft, reward, capOf(terms));
  return covered.map((line) => {
    const isLast = basisLeft === line.remainingMinor;
    const amountMinor = isLast ? rewardLeft : Math.floor((rewardLeft * line.remainingMinor) / basisLeft);
    rewardLeft -= amountMinor;
    basisLeft -= line.remainingMinor;
    return { line, amountMinor, giftedUnits: 0 };
  });
}

function lineShares(terms: CampaignConfiguration, covered: OpenLine[], lines: OpenLine[]): LineShare[] {
  switch (terms.rewardType) {
    case 'free-delivery':
      return [];
    case 'free-item':
    case 'buy-x-get-y':
      return giftShares(terms, covered, lines);
    case 'fixed-price':
      return fixedPriceShares(terms, covered);
    case 'percentage':
    case 'fixed':
      return proportionalShares(terms, covered);
  }
}

/** What one campaign would take off the order. Nothing, unless a covered line still costs something. */
export function allocate(
  terms: CampaignConfiguration,
  itemIds: ReadonlySet<string>,
  order: OpenOrder,
): Allocation {
  // "All" includes a dish that has left the menu since it was ordered.
  const covered = order.lines.filter((line) => terms.appliesTo === 'all' || itemIds.has(line.itemId));
  if (amountOf(covered) === 0) return { shares: [], deliveryMinor: 0, totalMinor: 0 };

  const shares = lineShares(terms, covered, order.lines);
  const deliveryMinor = terms.rewardType === 'free-delivery' ? order.deliveryFeeMinor : 0;
  return { shares, deliveryMinor, totalMinor: deliveryMinor + sumBy(shares, (share) => share.amountMinor) };
}

/** Takes an allocation off the order that it was made for. */
export function deduct(order: OpenOrder, { shares, deliveryMinor }: Allocation): void {
  order.deliveryFeeMinor -= deliveryMinor;
  for (const { line, amountMinor, giftedUnits } of shares) {
    line.remainingMinor -= amountMinor;
    line.remainingUnits -= giftedUnits;
  }
}
