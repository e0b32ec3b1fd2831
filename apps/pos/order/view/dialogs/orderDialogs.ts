import { createStore, type Store } from '@/lib/store';
import { configurableItemsOf } from '@/menu/model/buildConfigurableItems';
import { type ConfigurableItem, itemNeedsConfiguration } from '@/menu/model/configurableItem';
import type { ItemView } from '@/menu/model/menuViews';
import { plainLine } from '@/tabs/model/orderLines';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';
import { type DeskState, fateOfDish } from '../../data/desk/deskState';
import type { OrderDesk } from '../../data/desk/orderDesk';
import { addItemToTab } from '../../data/desk/orderEdits';

export type OrderDialog =
  | { kind: 'newTab' | 'convert' | 'delivery' | 'void' | 'note' | 'tabDiscount' }
  | { kind: 'lineMenu' | 'quantity' | 'lineDiscount'; lineId: string }
  | { kind: 'itemEditor'; item: ConfigurableItem; line?: TabDraftItem }
  | { kind: 'promotionCode'; expectedCode: string | null };

/** The order screen has one dialog open at most. The fire panel leaves the menu in reach, so one may open over it. */
export type OrderDialogs = Store<OrderDialog | null> & { firePanel: Store<boolean> };

export const createOrderDialogs = (): OrderDialogs => ({
  ...createStore<OrderDialog | null>(null),
  firePanel: createStore(false),
});

const NEED_THE_LEASE: OrderDialog['kind'][] = ['convert', 'delivery', 'lineMenu'];

export function selectedLineIdOf(dialog: OrderDialog | null): string | null {
  if (dialog?.kind === 'itemEditor') return dialog.line?.id ?? null;
  return dialog && 'lineId' in dialog ? dialog.lineId : null;
}

function hasLostItsSubject(dialog: OrderDialog, state: DeskState, before: DeskState): boolean {
  const { order, lease, checkoutPrices } = state;
  // One opened during the save before a checkout would cover it, and edit lines that are frozen.
  if (checkoutPrices) return true;
  if (dialog.kind === 'newTab') return false;
  const lineId = selectedLineIdOf(dialog);
  const isGettingTab = before.order.tab === null && order.lines === before.order.lines;
  const isAnother = order.tab?.id !== before.order.tab?.id && !isGettingTab;
  // A dish that is still being chosen can go on the next guest's order, but not on another's.
  if (dialog.kind === 'itemEditor' && lineId === null) return isAnother && order.tab !== null;
  return (
    isAnother ||
    // Not for one unanswered renewal, while staff type a caller's address. While the desk is busy the dialog waits for
    // its own answer, which it has to show.
    (['taken', 'lost'].includes(lease.state) && !state.busy && NEED_THE_LEASE.includes(dialog.kind)) ||
    (lineId !== null && !order.lines.some(({ id }) => id === lineId))
  );
}

/** Closes a dialog when its order, its line or the right to edit them has gone. */
export function closeStaleDialogs(desks: Pick<OrderDesk, 'state'>, dialogs: OrderDialogs) {
  let before = desks.state.get();
  return desks.state.subscribe(() => {
    const state = desks.state.get();
    dialogs.update((dialog) => (dialog && hasLostItsSubject(dialog, state, before) ? null : dialog));
    if (state.order.tab?.id !== before.order.tab?.id || !state.lease.editable || state.checkoutPrices)
      dialogs.firePanel.set(false);
    before = state;
  });
}

const hasChoices = (item: ConfigurableItem) => item.tweakGroups.length > 0 || itemNeedsConfiguration(item);

function configurableItem({ menu }: DeskState, itemId: string): ConfigurableItem | undefined {
  return menu ? configurableItemsOf(menu).get(itemId) : undefined;
}

/** A tapped card becomes a line at once, unless there is something to choose. */
export function selectItem(desk: OrderDesk, dialogs: OrderDialogs, card: ItemView): void {
  const state = desk.state.get();
  const item = configurableItem(state, card.id);
  const mayBeAdded = fateOfDish(state) !== 'refused';
  if (mayBeAdded && item && hasChoices(item)) dialogs.set({ kind: 'itemEditor', item });
  else addItemToTab(desk, plainLine(card), { mergeable: true });
}

export function editTabItem(desk: OrderDesk, dialogs: OrderDialogs, line: TabDraftItem): void {
  const item = configurableItem(desk.state.get(), line.itemId);
  desk.update({ error: item ? '' : 'This item is no longer available in the active menu.' });
  // The guests may still want fewer of it.
  dialogs.set(
    item && hasChoices(item) ? { kind: 'itemEditor', item, line } : { kind: 'quantity', lineId: line.id },
  );
}
