import type { ItemDiscount } from '@/item-config/model/itemDiscount';
import type { TabDraftItem } from '@/item-config/model/tabDraftItem';
import { errorMessage } from '@/lib/errors';
import type { Unsubscribe } from '@/lib/listeners';
import { whenState } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { menuItemRow } from '@/menu/model/menuViews';
import { DRAFT_WRITES_PAUSED } from '@/tabs/data/tabDraftWrites';
import { showLargeFailure, showNotices } from '@/ui/notices/showNotices';
import { EMPTY_ORDER, type HeldOrder } from '../../model/heldOrder';
import { detailName, isSameDetail, ORDER_DETAILS, type OrderDetails } from '../../model/orderDetails';
import { mergeLine, replaceLine, withLineDiscount, withLineQuantity } from '../../model/orderLines';
import { isSameLine } from '../../model/tabDraft';
import type { DeskState, WaitingDish } from './deskState';
import { ensureActiveTab } from './newOrders';
import type { OrderDesk } from './orderDesk';
import { may, type OrderState, orderStateOf } from './orderState';
import { savedBeside } from './unsavedEdits';
import { notAdded, waitingDishOf } from './waitingDishes';

type Dish = Pick<WaitingDish, 'line' | 'mergeable'>;

const ELSEWHERE = 'This tab is active on another device.';
const REASONS: Partial<Record<OrderState, string>> = {
  checkout: 'The checkout was already open.',
  watching: ELSEWHERE,
  taken: ELSEWHERE,
  conflict: 'Editing of this order is paused.',
  unconfirmed: 'The last request for this order has not been confirmed yet.',
};

export const NOT_ON_MENU = 'This item is no longer available in the active menu.';

/** If it took a while, staff may look elsewhere by now. */
const announceRefusal = (title: string, message: string, isLate: boolean) =>
  showNotices([{ kind: 'error', title, message, lasting: isLate }]);

function reasonOf(state: DeskState): string {
  if (state.astray) return state.astray.reason;
  if (state.lease.state === 'error') return DRAFT_WRITES_PAUSED;
  return REASONS[orderStateOf(state)] ?? 'Check the order and try again.';
}

export function whySealed({ tab }: HeldOrder): string {
  const ending = tab?.status === 'voided' ? 'has been removed' : 'has been sent to the kitchen';
  const state = tab?.status === 'open' ? 'is scheduled to fire' : ending;
  return `This ticket ${state} and can no longer be changed.`;
}

/** Tells staff that what they asked for is not on the order, and why. */
export function refuseEdit(desk: OrderDesk, title: string, isLate = false): void {
  const state = desk.state.get();
  const name = orderStateOf(state);
  if (name === 'sealed') {
    const message = whySealed(state.order);
    // One that has ended is about to leave the screen, and its error line with it.
    if (isLate || state.order.tab?.status !== 'open') announceRefusal(title, message, true);
    else desk.update({ error: message });
    return;
  }
  announceRefusal(title, reasonOf(state), isLate);
}

/** A dish can leave the menu, here or elsewhere, while staff still choose its options. */
function whyNotOrderable({ menu }: DeskState, itemId: string): string | null {
  const status = menu ? menuItemRow(menu, itemId)?.status : 'active';
  if (status === 'active') return null;
  return status === 'out_of_stock' ? 'It is out of stock.' : NOT_ON_MENU;
}

/** The first lines show at once, and open a tab behind them. */
export async function openTabForLines(desk: OrderDesk): Promise<void> {
  try {
    await ensureActiveTab(desk);
  } catch (error) {
    // Every line on the screen was waiting for this same tab.
    if (!desk.state.get().order.tab) desk.showOrder(EMPTY_ORDER, { astray: null });
    desk.update({ error: errorMessage(error, 'The item could not be added to the tab.') });
  }
}

type Edit = Partial<OrderDetails & Pick<HeldOrder, 'lines'>>;

function editsOf({ order, saved, unaskedTabId, ownTabId }: DeskState, change: Edit) {
  const edited = { ...order, ...change };
  return {
    order: edited,
    saved: savedBeside(edited, order, saved),
    isSaveRefused: false,
    ownTabId: unaskedTabId ?? ownTabId,
    unaskedTabId: null,
  };
}

/** A dish that waits was tapped for this order, whichever one staff have missed since. */
const whenTapped = (state: DeskState): DeskState => ({ ...state, astray: null });

/** Puts a dish on the order as it is now. If it had to wait, staff may look elsewhere by now. */
async function addDish(desk: OrderDesk, dish: Dish, isLate: boolean): Promise<void> {
  const { line, mergeable } = dish;
  const title = `${line.title} was not added`;
  const state = isLate ? whenTapped(desk.state.get()) : desk.state.get();
  if (!may(state, 'edit')) return refuseEdit(desk, title, isLate);
  const { order } = state;
  const problem = whyNotOrderable(state, line.itemId);
  if (problem) return announceRefusal(title, problem, isLate);
  const lines = mergeable ? mergeLine(order.lines, line) : [...order.lines, line];
  // At once, so that nobody takes it for one that still waits.
  const waitingDishes = state.waitingDishes.filter((other) => other !== dish);
  desk.update({ ...editsOf(state, { lines }), waitingDishes, error: '' });
  await openTabForLines(desk);
}

/** Adds the dishes that were tapped while the desk was busy, as soon as it no longer is. */
export function serveWaitingDishes(desk: OrderDesk): Unsubscribe {
  return storeEffect(
    desk.state,
    (state) => [may(whenTapped(state), 'waitToEdit'), state.waitingDishes],
    (state) => {
      const { waitingDishes } = state;
      if (waitingDishes.length === 0 || may(whenTapped(state), 'waitToEdit')) return undefined;
      if (!may(whenTapped(state), 'edit')) {
        // In one notice: of two alike, the second would take the place of the first.
        refuseEdit(desk, notAdded(waitingDishes), true);
        desk.update({ waitingDishes: [] });
        return undefined;
      }
      const isWaiting = (dish: WaitingDish) => desk.state.get().waitingDishes.includes(dish);
      // What the first one sets off may turn away the others.
      for (const dish of waitingDishes) if (isWaiting(dish)) void addDish(desk, dish, true);
      const left = desk.state.get().waitingDishes.filter((dish) => !waitingDishes.includes(dish));
      desk.update({ waitingDishes: left });
      return undefined;
    },
  );
}

export async function addItemToTab(
  desk: OrderDesk,
  line: TabDraftItem,
  { mergeable = false } = {},
): Promise<void> {
  const state = desk.state.get();
  if (!may(state, 'waitToEdit')) return addDish(desk, { line, mergeable }, false);
  const dish = waitingDishOf(state, line, mergeable);
  desk.update({ waitingDishes: [...state.waitingDishes, dish] });
  await whenState(desk.state, ({ waitingDishes }) => !waitingDishes.includes(dish));
}

/** Answers false, and changes nothing, while this device may not edit the order. */
export function editOrder(desk: OrderDesk, change: Edit): boolean {
  const state = desk.state.get();
  const isAllowed = may(state, 'edit');
  if (isAllowed) desk.update(editsOf(state, change));
  else refuseEdit(desk, 'The change was not made');
  return isAllowed;
}

function editLine(desk: OrderDesk, lineId: string, change: (line: TabDraftItem) => TabDraftItem): void {
  const { lines } = desk.state.get().order;
  const line = lines.find(({ id }) => id === lineId);
  if (line) editOrder(desk, { lines: replaceLine(lines, { ...change(line), id: lineId }) });
}

const announceOvertaken = (subject: string) =>
  showLargeFailure('The change was not made', `Another device has changed ${subject} meanwhile.`);

/** Staff may take minutes over a line's options, while another device changes the same line. */
export function saveEditedLine(desk: OrderDesk, opened: TabDraftItem, edited: TabDraftItem): void {
  const { lines } = desk.state.get().order;
  const isUnchanged = lines.some((line) => line.id === opened.id && isSameLine(line, opened));
  if (isUnchanged) editLine(desk, opened.id, () => edited);
  else announceOvertaken(opened.title);
}

export const saveTabItemDiscount = (desk: OrderDesk, opened: TabDraftItem, discount: ItemDiscount) =>
  saveEditedLine(desk, opened, withLineDiscount(opened, discount));

/** Whether what staff give away or void is still what they saw as they began. If not, they are told. */
export function confirmSameItems(desk: OrderDesk, opened: HeldOrder): boolean {
  const { lines } = desk.state.get().order;
  const isSame =
    lines.length === opened.lines.length &&
    opened.lines.every((line) => lines.some((other) => other.id === line.id && isSameLine(other, line)));
  if (!isSame) announceOvertaken('the items');
  return isSame;
}

/**
 * The same for what is set in a sheet. `opened` is the order as it was then. Answers false when the sheet may be tried
 * again as it is.
 */
export function saveSheet(desk: OrderDesk, opened: HeldOrder, change: Partial<OrderDetails>): boolean {
  const { order } = desk.state.get();
  if (change.discount && !confirmSameItems(desk, opened)) return true;
  const changed = ORDER_DETAILS.find((detail) => detail in change && !isSameDetail(detail, order, opened));
  if (!changed) return editOrder(desk, change);
  announceOvertaken(`the ${detailName(changed)}`);
  return true;
}

export function removeTabItem(desk: OrderDesk, lineId: string): void {
  const { lines } = desk.state.get().order;
  const left = lines.filter(({ id }) => id !== lineId);
  if (left.length < lines.length) editOrder(desk, { lines: left });
}

export function setTabItemQuantity(desk: OrderDesk, lineId: string, quantity: number): void {
  editLine(desk, lineId, (line) => withLineQuantity(line, quantity));
}

export function toggleTabItemExpedite(desk: OrderDesk, lineId: string): void {
  editLine(desk, lineId, (line) => ({ ...line, expedited: !line.expedited }));
}
