import { readWithDeadline } from '@/app/backend/readWithDeadline';
import type { TabDraftItem } from '@/item-config/model/tabDraftItem';
import { sumBy } from '@/lib/collections';
import { sameJson } from '@/lib/json';
import { getStoredOrder } from '@/tabs/data/posTabDrafts';
import { hasUnansweredSave } from '@/tabs/data/tabDraftWrites';
import { showNotices } from '@/ui/notices/showNotices';
import { type HeldOrder, heldOrderOf } from '../../model/heldOrder';
import { detailName, isSameDetail, ORDER_DETAILS } from '../../model/orderDetails';
import { withLineQuantity } from '../../model/orderLines';
import { isSameLine } from '../../model/tabDraft';
import { posTabTitle } from '../../model/tabTitles';

type Lines = readonly TabDraftItem[];

const lineIn = (lines: Lines, { id }: TabDraftItem) => lines.find((line) => line.id === id);

/** How many of the line staff have added here that the stored one lacks. Below 0, how many they have taken off. */
function missingCount({ counts = {} }: TabDraftItem, saved: TabDraftItem | undefined, stored: TabDraftItem) {
  const changed = Object.entries(counts).filter(([run, count]) => count !== saved?.counts?.[run]);
  return sumBy(changed, ([run, count]) => count - (stored.counts?.[run] ?? 0));
}

/** Whether the two differ in no more than how many there are. */
const isSameDish = (line: TabDraftItem, other: TabDraftItem) =>
  isSameLine(line, { ...withLineQuantity(other, line.quantity), counts: line.counts });

/** What of the line is not stored: as many of it, or below 0, as are still stored, or else only staff's changes to it. */
function unsavedPart(
  line: TabDraftItem,
  saved: Lines,
  stored: Lines,
): { count: number; isChanged?: boolean } {
  const before = lineIn(saved, line);
  const there = lineIn(stored, line);
  const isUntouched = before && sameJson(before.counts, line.counts) && isSameLine(before, line);
  if (isUntouched || (there && there !== before && isSameLine(there, line))) return { count: 0 };
  const known = there ?? before;
  if (!known) return { count: line.quantity };
  const count = missingCount(line, before, known);
  // Another device has taken all of it off.
  if (!there && count < 0) return { count: 0 };
  const isEdited = there === before || ![before, there].some((each) => each && isSameDish(line, each));
  return { count, isChanged: count === 0 && isEdited };
}

const namesOf = (lines: Lines) => lines.map(({ quantity, title }) => `${quantity}x ${title}`).join(', ');

/**
 * The saved order that staff's edit is to be compared with. What they put back as it was saved counts as changed while a
 * save is unanswered: the backend may have it as it was meanwhile.
 */
export function savedBeside(edited: HeldOrder, order: HeldOrder, saved: HeldOrder): HeldOrder {
  if (!order.tab || !hasUnansweredSave(order.tab.id)) return saved;
  const putBack = order.lines.filter((line) => {
    const [now, before] = [lineIn(edited.lines, line), lineIn(saved.lines, line)];
    return now !== line && (now && before ? isSameLine(now, before) : now === before);
  });
  const details = ORDER_DETAILS.filter((detail) => isSameDetail(detail, edited, saved));
  return {
    ...saved,
    tab: edited.tab,
    ...Object.fromEntries(details.map((detail) => [detail, order[detail]])),
    lines: [...saved.lines.filter((line) => !lineIn(putBack, line)), ...putBack],
  };
}

/** What of the order is in neither copy, in staff's words. Empty when all is well. */
function problemsOf(order: HeldOrder, saved: HeldOrder, next: HeldOrder): string {
  const isReloaded = next.tab !== null && next.tab.id === order.tab?.id;
  const storedLines = isReloaded ? next.lines : [...saved.lines, ...next.lines];
  const unsaved = order.lines.map((line) => ({ line, ...unsavedPart(line, saved.lines, storedLines) }));
  const changed = unsaved.filter(({ isChanged }) => isChanged).map(({ line }) => line);
  const added = unsaved
    .filter(({ count }) => count > 0)
    .map(({ line, count }) => ({ ...line, quantity: count }));
  const removed = [
    ...saved.lines.filter((line) => !lineIn(order.lines, line) && lineIn(storedLines, line)),
    ...unsaved.filter(({ count }) => count < 0).map(({ line, count }) => ({ ...line, quantity: -count })),
  ];
  const isRecounted = [...added, ...removed].some((line) => {
    const before = lineIn(saved.lines, line);
    return before && lineIn(storedLines, line)?.quantity !== before.quantity;
  });
  const stored = isReloaded ? [saved, next] : [saved];
  const details = ORDER_DETAILS.filter((detail) =>
    stored.every((each) => !isSameDetail(detail, order, each)),
  );
  const named = details.map(detailName).join(' and ');
  const title = order.tab && posTabTitle(order.tab);
  return [
    ...(added.length > 0 ? [`${namesOf(added)} could not be saved${title ? ` on ${title}` : ''}.`] : []),
    ...(changed.length > 0 ? [`The changes to ${namesOf(changed)} on ${title} could not be saved.`] : []),
    ...(removed.length > 0 ? [`${namesOf(removed)} could not be taken off ${title}.`] : []),
    ...(isRecounted ? ['Another device has changed the quantity too.'] : []),
    ...(named ? [`The ${named} of ${title ?? 'this order'} could not be changed.`] : []),
  ].join(' ');
}

function announce(problems: string) {
  const message = `${problems} Check the order and put it right.`;
  showNotices([{ kind: 'error', lasting: true, title: 'Items not saved', message, key: message }]);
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
export function announceUnsavedEdits(order: HeldOrder, saved: HeldOrder, next: HeldOrder): void {
  const problems = problemsOf(order, saved, next);
  if (!problems) return;
  if (order.tab && order.tab.id !== next.tab?.id)
    void announceIfMissing(problems, order, saved, order.tab.id);
  else announce(problems);
}
