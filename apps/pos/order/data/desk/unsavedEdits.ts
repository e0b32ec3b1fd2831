import { readWithDeadline } from '@/app/backend/readWithDeadline';
import type { TabDraftItem } from '@/item-config/model/tabDraftItem';
import { sameJson } from '@/lib/json';
import { getStoredOrder } from '@/tabs/data/posTabDrafts';
import { isTabDraftRetired } from '@/tabs/data/tabDraftWrites';
import { showNotices } from '@/ui/notices/showNotices';
import { withoutCampaignDiscount } from '../../model/campaigns/campaignPricing';
import { EMPTY_ORDER, type HeldOrder, heldOrderOf } from '../../model/heldOrder';
import { isSameLine } from '../../model/tabDraft';
import { posTabTitle } from '../../model/tabTitles';

type Lines = readonly TabDraftItem[];

/** The order's lines that are neither as they were saved last nor, just as they stand, among those that are stored. */
function changedLines({ lines }: HeldOrder, saved: Lines, stored: Lines): Lines {
  const untouched = saved.filter(({ id, countId }) =>
    lines.some((line) => line.id === id && line.countId === countId),
  );
  const entered = [...untouched, ...stored].map(withoutCampaignDiscount);
  return lines.filter((line) => !entered.some((each) => isSameLine(each, line)));
}

const countIn = (lines: Lines, { id }: TabDraftItem) => lines.find((line) => line.id === id)?.quantity ?? 0;

/** The lines with only as many of each as the others lack. */
const beyond = (lines: Lines, others: Lines): Lines =>
  lines
    .map((line) => ({ ...line, quantity: line.quantity - countIn(others, line) }))
    .filter(({ quantity }) => quantity > 0);

const namesOf = (lines: Lines) => lines.map(({ quantity, title }) => `${quantity}x ${title}`).join(', ');

/** What staff can set on an order besides its lines, in their words. A discount's amount follows from its lines. */
const DETAILS: Record<string, (order: HeldOrder) => unknown> = {
  note: ({ note }) => note.trim(),
  discount: ({ discount }) => discount && [discount.mode, discount.value, discount.excludeModifiers],
  'promotion code': ({ promotionCode }) => promotionCode,
  'service charge': ({ serviceChargeRemoved }) => serviceChargeRemoved,
};

/** What of the order is in neither copy, in staff's words. Empty when all is well. */
function problemsOf(order: HeldOrder, saved: HeldOrder, next: HeldOrder): string {
  const isReloaded = next.tab !== null && next.tab.id === order.tab?.id;
  const changed = changedLines(order, saved.lines, next.lines);
  /** What the changed and removed lines were, unless another device has removed them. */
  const former = saved.lines.filter(
    (line) =>
      (countIn(changed, line) || !countIn(order.lines, line)) && (!isReloaded || countIn(next.lines, line)),
  );
  const edited = changed.filter((line) => line.quantity === countIn(former, line));
  const added = [...beyond(changed, former), ...edited];
  const removed = beyond(former, changed);
  const isRecounted = isReloaded && former.some((line) => line.quantity !== countIn(next.lines, line));
  const stored = isReloaded ? [saved, next] : [saved];
  const details = Object.keys(DETAILS).filter((name) =>
    stored.every((each) => !sameJson(DETAILS[name]?.(order), DETAILS[name]?.(each))),
  );
  const title = order.tab && posTabTitle(order.tab);
  return [
    ...(added.length > 0 ? [`${namesOf(added)} could not be saved${title ? ` on ${title}` : ''}.`] : []),
    ...(removed.length > 0 ? [`${namesOf(removed)} could not be taken off ${title}.`] : []),
    ...(isRecounted ? ['Another device has changed the quantity too.'] : []),
    ...(details.length > 0
      ? [`The ${details.join(' and ')} of ${title ?? 'this order'} could not be changed.`]
      : []),
  ].join(' ');
}

function announce(problems: string) {
  const message = `${problems} Check the order and put it right.`;
  showNotices([{ kind: 'error', size: 'large', lasting: true, title: 'Items not saved', message }]);
}

/** A save can arrive unanswered, and what another till was then paid for must not be rung up again. */
async function announceIfMissing(problems: string, order: HeldOrder, saved: HeldOrder, tabId: string) {
  const read = readWithDeadline((signal) => getStoredOrder(tabId, signal));
  const missing = await read.then(
    ({ tab, draft }) => problemsOf(order, saved, heldOrderOf(tab, draft)),
    () => problems,
  );
  if (missing) announce(missing);
}

/**
 * Called as an order leaves the screen for the next one, or for its own stored copy, so that no change leaves with it
 * unnoticed, and no line comes back. `saved` is the order as the backend was last known to have it.
 */
export function announceUnsavedEdits(
  order: HeldOrder,
  saved: HeldOrder,
  next: HeldOrder = EMPTY_ORDER,
): void {
  const problems = problemsOf(order, saved, next);
  if (!problems) return;
  if (order.tab && isTabDraftRetired(order.tab.id))
    void announceIfMissing(problems, order, saved, order.tab.id);
  else announce(problems);
}
