import type { TabDraftItem } from '@/item-config/model/tabDraftItem';
import type { ComingOrder } from '../../data/desk/deskState';
import type { ShownOrder } from '../../model/shownOrder';

/** Why an order is shown but cannot be touched. */
export type PanelLock = 'anotherDevice' | 'leaseLost' | 'connecting';

export interface PanelStatus {
  /** How the order that is coming up was chosen. After a swipe the old lines stay up meanwhile. */
  loading: ComingOrder['by'] | null;
  /** Stands in place of the old order: the next dish is meant for this one already. */
  comingTitle: string | null;
  /** A checkout, fire, void or delivery save is running. */
  busy: boolean;
  /** This device does not hold the order's edit lease. */
  editBlocked: boolean;
  lock: PanelLock | null;
  guestCountSaving: boolean;
  /** The floor plan comes up once the ticket is saved. */
  openingTable: boolean;
  error: string;
  /** Staff may take the order for another one, and have to close the error first. */
  isAstray: boolean;
}

export const AT_REST: PanelStatus = {
  loading: null,
  comingTitle: null,
  busy: false,
  editBlocked: false,
  lock: null,
  guestCountSaving: false,
  openingTable: false,
  error: '',
  isAstray: false,
};

export const isInFlux = ({ editBlocked, loading, busy }: PanelStatus): boolean =>
  editBlocked || loading !== null || busy;

export interface PanelActions {
  onNewTab(): void;
  onChangeOrderType(): void;
  onVoidTab(): void;
  onTicketsPress(): void;
  onGuestCountChange(count: number): void;
  onEditDelivery(): void;
  onLinePress(line: TabDraftItem): void;
  onErrorDismiss(): void;
  onNotePress(): void;
  onNoteClear(): void;
  onDiscountPress(): void;
  onDiscountClear(): void;
  onDeliveryFeePress(): void;
  onDeliveryFeeClear(): void;
  onServiceChargePress(): void;
  onServiceChargeClear(): void;
  onMoveQuickTab(): void;
  onFireOrder(): void;
  onCheckoutPress(): void;
}

export interface PanelProps {
  order: ShownOrder;
  status: PanelStatus;
  actions: PanelActions;
}
