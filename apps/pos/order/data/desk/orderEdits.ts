import { keepTrying } from '@/backend/keepTrying';
import { errorMessage } from '@/lib/errors';
import type { Unsubscribe } from '@/lib/listeners';
import { isConnectionError } from '@/lib/posErrorMessages';
import { storeEffect } from '@/lib/storeEffect';
import type { ItemDiscount } from '@/tabs/model/itemDiscount';
import { replaceLine, withLineDiscount, withLineQuantity } from '@/tabs/model/orderLines';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';
import { showLargeFailure } from '@/ui/notices/showNotices';
import type { HeldOrder } from '../../model/heldOrder';
import { acceptsEdits, type DeskState, fateOfDish, refusalOf, withLine } from './deskState';
import { tellOfMissing } from './lostChanges';
import { ensureActiveTab } from './newOrders';
import type { OrderDesk } from './orderDesk';

/** The first lines show at once, and open a tab behind them as soon as the backend can be reached. */
export function openTabForLines(desk: OrderDesk): Unsubscribe {
  const isNeeded = ({ order }: DeskState) => order.tab === null && order.lines.length > 0;
  function fail(error: unknown) {
    desk.update({ error: errorMessage(error, 'The item could not be added to the tab.') });
    if (isConnectionError(error) || !isNeeded(desk.state.get())) return;
    const { lines } = desk.state.get().order;
    desk.changeOrder({ lines: [] });
    tellOfMissing(lines, errorMessage(error, 'No tab could be opened.'));
  }
  return storeEffect(
    desk.state,
    (state) => [isNeeded(state)],
    (state, signal) => {
      if (isNeeded(state)) keepTrying(() => ensureActiveTab(desk), signal, fail);
      return undefined;
    },
  );
}

/** While the desk can't take it the line waits, in sight. */
export function addItemToTab(desk: OrderDesk, line: TabDraftItem, { mergeable = false } = {}): void {
  const state = desk.state.get();
  const fate = fateOfDish(state);
  if (fate === 'added') {
    const { order } = state;
    desk.update({ order: { ...order, lines: withLine(order.lines, { line, mergeable }) }, error: '' });
    return;
  }
  desk.update({ waitingLines: [...state.waitingLines, { line, mergeable, isForNext: state.busy }] });
  if (fate === 'refused') desk.dropWaitingLines();
}

export function serveWaitingLines(desk: OrderDesk): Unsubscribe {
  return storeEffect(
    desk.state,
    (state) => [fateOfDish(state), state.waitingLines],
    (state) => {
      const { waitingLines, lease } = state;
      const fate = fateOfDish(state);
      if (fate === 'waits' || waitingLines.length === 0) return undefined;
      // A colleague who has just left the order may still be giving it back: the next answer decides.
      if (lease.state === 'taken') return undefined;
      if (fate === 'refused') return void desk.dropWaitingLines();
      const { order } = state;
      const lines = waitingLines.reduce(withLine, order.lines);
      return void desk.update({ order: { ...order, lines }, waitingLines: [], error: '' });
    },
  );
}

/** Answers false, and says why, where the till can't take the change: whatever it was made in should stay open. */
export function editOrder(desk: OrderDesk, change: Partial<Omit<HeldOrder, 'tab' | 'sealedDraft'>>): boolean {
  const state = desk.state.get();
  if (!acceptsEdits(state)) {
    showLargeFailure('Order not changed', refusalOf(state));
    return false;
  }
  desk.changeOrder(change);
  return true;
}

export function editLine(
  desk: OrderDesk,
  lineId: string,
  change: (line: TabDraftItem) => TabDraftItem,
): boolean {
  const { lines } = desk.state.get().order;
  const line = lines.find(({ id }) => id === lineId);
  return !line || editOrder(desk, { lines: replaceLine(lines, { ...change(line), id: lineId }) });
}

export function removeTabItem(desk: OrderDesk, lineId: string): void {
  editOrder(desk, { lines: desk.state.get().order.lines.filter(({ id }) => id !== lineId) });
}

export function setTabItemQuantity(desk: OrderDesk, lineId: string, quantity: number): void {
  editLine(desk, lineId, (line) => withLineQuantity(line, quantity));
}

export function toggleTabItemExpedite(desk: OrderDesk, lineId: string): void {
  editLine(desk, lineId, (line) => ({ ...line, expedited: !line.expedited }));
}

export function saveTabItemDiscount(desk: OrderDesk, lineId: string, discount: ItemDiscount): boolean {
  return editLine(desk, lineId, (line) => withLineDiscount(line, discount));
}
