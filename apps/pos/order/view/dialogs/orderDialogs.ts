import { configurableItemsOf } from '@/item-config/model/buildConfigurableItems';
import { type ConfigurableItem, itemNeedsConfiguration } from '@/item-config/model/configurableItem';
import type { TabDraftItem } from '@/item-config/model/tabDraftItem';
import { createStore, type Store, whenState } from '@/lib/store';
import type { ItemView } from '@/menu/model/menuViews';
import { type DeskState, UNNAMED_ORDER } from '../../data/desk/deskState';
import type { OrderDesk } from '../../data/desk/orderDesk';
import { addItemToTab, NOT_ON_MENU, refuseEdit } from '../../data/desk/orderEdits';
import { may } from '../../data/desk/orderState';
import { endOfSwitch, navigateOrder } from '../../data/desk/switchingOrders';
import { announceStrayDishes } from '../../data/desk/waitingDishes';
import type { OrderCarouselPage } from '../../model/carouselOrder';
import { plainLine } from '../../model/orderLines';
import { posTabTitle } from '../../model/tabTitles';

export type OrderDialog =
  | { kind: 'newTab' | 'convert' | 'delivery' | 'void' | 'note' | 'tabDiscount' }
  | { kind: 'lineMenu' | 'quantity' | 'lineDiscount'; lineId: string }
  | { kind: 'itemEditor'; item: ConfigurableItem; line?: TabDraftItem }
  | { kind: 'promotionCode'; expectedCode: string | null };

/** Its switch may have to wait for the last swipe's order. It does not begin if staff choose another order meanwhile. */
type Swipe = { orderTitle: string; begun: Promise<boolean> };

/** The order screen has one dialog open at most. The fire panel leaves the menu in reach, so one may open over it. */
export type OrderDialogs = Store<OrderDialog | null> & {
  firePanel: Store<boolean>;
  /** The order panel is being swiped, and has not come to rest on an order yet. */
  isGliding: Store<boolean>;
  /** The last one, until its switch has begun. What staff tap meanwhile is meant for its order. */
  swipe: Store<Swipe | null>;
};

export const createOrderDialogs = (): OrderDialogs => ({
  ...createStore<OrderDialog | null>(null),
  firePanel: createStore(false),
  isGliding: createStore(false),
  swipe: createStore<Swipe | null>(null),
});

const LONGEST_GLIDE_MS = 1_000;

const NEED_THE_LEASE: OrderDialog['kind'][] = ['convert', 'delivery', 'lineMenu'];

export function selectedLineIdOf(dialog: OrderDialog | null): string | null {
  if (dialog?.kind === 'itemEditor') return dialog.line?.id ?? null;
  return dialog && 'lineId' in dialog ? dialog.lineId : null;
}

function hasLostItsSubject(dialog: OrderDialog, state: DeskState, before: DeskState): boolean {
  const { order, lease, checkoutQuote } = state;
  // One opened during the save before a checkout would cover it, and edit lines that are frozen.
  if (checkoutQuote) return true;
  if (dialog.kind === 'newTab') return false;
  const lineId = selectedLineIdOf(dialog);
  // A dish that is chosen while an order is being opened is meant for that order.
  if (dialog.kind === 'itemEditor' && lineId === null) return state.orderSerial !== before.orderSerial;
  const isGettingTab = before.order.tab === null && order.lines === before.order.lines;
  return (
    (order.tab?.id !== before.order.tab?.id && !isGettingTab) ||
    // Not for one unanswered renewal, while staff type a caller's address. While the desk is busy the dialog waits for
    // its own answer, which it has to show.
    (['locked', 'lost'].includes(lease.state) && !state.busy && NEED_THE_LEASE.includes(dialog.kind)) ||
    (lineId !== null && !order.lines.some(({ id }) => id === lineId))
  );
}

/** Closes a dialog when its order, its line or the right to edit them has gone. */
export function closeStaleDialogs(desk: OrderDesk, dialogs: OrderDialogs) {
  let before = desk.state.get();
  return desk.state.subscribe(() => {
    const state = desk.state.get();
    dialogs.update((dialog) => (dialog && hasLostItsSubject(dialog, state, before) ? null : dialog));
    if (state.order.tab?.id !== before.order.tab?.id || !state.lease.editable || state.checkoutQuote)
      dialogs.firePanel.set(false);
    before = state;
  });
}

const hasChoices = (item: ConfigurableItem) => item.tweakGroups.length > 0 || itemNeedsConfiguration(item);

function configurableItem({ menu }: DeskState, itemId: string): ConfigurableItem | undefined {
  return menu ? configurableItemsOf(menu).get(itemId) : undefined;
}

/** A tapped card becomes a line at once, unless there is something to choose. */
function orderItem(desk: OrderDesk, dialogs: OrderDialogs, card: ItemView): void {
  const state = desk.state.get();
  const item = configurableItem(state, card.id);
  if (!item || !hasChoices(item)) void addItemToTab(desk, plainLine(card), { mergeable: true });
  else if (may(state, 'edit') || may(state, 'waitToEdit')) dialogs.set({ kind: 'itemEditor', item });
  else refuseEdit(desk, `${card.title} was not added`);
}

/** Staff who tap while the panel glides have the order before them on which it is about to rest. */
export async function selectItem(desk: OrderDesk, dialogs: OrderDialogs, card: ItemView): Promise<void> {
  if (dialogs.isGliding.get()) {
    const tooLong = new Promise<void>((resolve) => setTimeout(resolve, LONGEST_GLIDE_MS));
    await Promise.race([whenState(dialogs.isGliding, (isGliding) => !isGliding), tooLong]);
    // A swipe that is cut short may never report its end.
    dialogs.isGliding.set(false);
  }
  const swipe = dialogs.swipe.get();
  if (!swipe) return orderItem(desk, dialogs, card);
  const { orderTitle } = swipe;
  const dish = { line: plainLine(card), mergeable: true, tabId: null, orderTitle, mayBeForNext: false };
  const { swipedDishes } = desk.state.get();
  desk.update({ swipedDishes: [...swipedDishes, dish] });
  const hasBegun = await swipe.begun;
  desk.update({ swipedDishes: desk.state.get().swipedDishes.filter((other) => other !== dish) });
  if (hasBegun) orderItem(desk, dialogs, card);
  else announceStrayDishes([dish]);
}

/** Switches to the order on which a swipe has come to rest. On a slow line that may first wait for the last swipe's order. */
export async function endSwipe(
  desk: OrderDesk,
  dialogs: OrderDialogs,
  tabId: string | undefined,
  page: OrderCarouselPage | undefined,
): Promise<void> {
  const last = dialogs.swipe.get();
  let switching: Promise<boolean> | undefined;
  async function begin() {
    await last?.begun;
    await endOfSwitch(desk);
    const { order, comingOrder } = desk.state.get();
    if (comingOrder?.title) return false;
    if (tabId === order.tab?.id) return true;
    // A dialog that opened during the swipe belongs to the order beneath it.
    if (dialogs.get()) return false;
    switching = navigateOrder(desk, page);
    return true;
  }
  const swipe = { orderTitle: page ? posTabTitle(page.tab) : UNNAMED_ORDER, begun: begin() };
  dialogs.swipe.set(swipe);
  dialogs.isGliding.set(false);
  await swipe.begun;
  dialogs.swipe.update((newest) => (newest === swipe ? null : newest));
  await switching;
}

export function editTabItem(desk: OrderDesk, dialogs: OrderDialogs, line: TabDraftItem): void {
  const item = configurableItem(desk.state.get(), line.itemId);
  desk.update({ error: item ? '' : NOT_ON_MENU });
  if (!item) return;
  dialogs.set(hasChoices(item) ? { kind: 'itemEditor', item, line } : { kind: 'quantity', lineId: line.id });
}
