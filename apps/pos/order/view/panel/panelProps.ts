import type { TabDraftItem } from '@/tabs/model/tabDraftItem';
import type { ShownOrder } from '../../model/shownOrder';

/** Why an order is shown but cannot be touched. */
export type LeaseTrouble = 'anotherDevice' | 'leaseLost' | 'connecting';

export interface PanelStatus {
  /** An order is being opened. */
  loading: boolean;
  /** Nothing of it is in sight yet but what staff have just tapped, which is not the bill. */
  unread: boolean;
  /** A checkout, fire, void or delivery save is running. */
  busy: boolean;
  /** This device does not hold the order's edit lease. */
  editBlocked: boolean;
  leaseTrouble: LeaseTrouble | null;
  guestCountSaving: boolean;
  /** The floor plan comes up once the ticket is saved. */
  openingTable: boolean;
  error: string;
}

export const AT_REST: PanelStatus = {
  loading: false,
  unread: false,
  busy: false,
  editBlocked: false,
  leaseTrouble: null,
  guestCountSaving: false,
  openingTable: false,
  error: '',
};

export const isInFlux = ({ editBlocked, loading, busy }: PanelStatus): boolean =>
  editBlocked || loading || busy;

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
