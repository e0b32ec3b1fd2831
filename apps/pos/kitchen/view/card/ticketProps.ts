import type { KitchenOrder } from '../../model/kitchenOrders';
import type { KitchenAction } from '../../model/prepStatus';
import type { TicketFace } from '../../model/ticketFace';

/** What the kitchen can do with an order. Its members keep their identity, so that cards are not redrawn. */
export interface TicketActions {
  act(action: KitchenAction): void;
  print(order: KitchenOrder): void;
  onFocus(orderId: string): void;
  onPay(order: KitchenOrder): void;
}

/** What staff can do with an open tab, named by its id. */
export interface DraftActions {
  open(tabId: string): void;
  move(tabId: string): void;
  voidTab(tabId: string): void;
}

export interface TicketCardProps {
  order: KitchenOrder;
  cardWidth: number;
  cardHeight: number;
  actions?: TicketActions;
  /** Given in place of `actions`, it makes the card that of a draft. */
  draft?: DraftActions;
  /** The draft is being voided. */
  draftBusy?: boolean;
  /** The draft has not just moved to where another was. */
  mayVoid?: boolean;
  /** The key of the items to highlight. */
  itemFilter?: string | null;
  /** The order whose ticket is being printed, on this card or another. */
  printingId?: string | null;
  timezone?: string;
  urgent?: boolean;
  /** The large card of focus mode. */
  focused?: boolean;
}

/** What is the same for every card of the kitchen's orders. */
export type SharedCardProps = Pick<TicketCardProps, 'actions' | 'printingId' | 'timezone'>;

export type TicketPartProps = TicketCardProps & { face: TicketFace; focused: boolean };
