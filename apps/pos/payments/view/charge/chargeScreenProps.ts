import type { OrderPrintSnapshot } from '@/printing/model/documents/printDocument';
import type { TabDraft } from '@/tabs/model/tabDraft';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';
import { posTabTitle } from '@/tabs/model/tabTitles';
import type { CheckoutPayment } from '../../model/checkoutPayment';
import type { NamedBill } from '../../model/namedBill';
import type { ChargedTab } from '../../model/pendingLinkPayment';

/** What is being charged. */
export interface Bill {
  tab: ChargedTab;
  items: TabDraftItem[];
  /** When given, its items are listed in place of `items`. */
  orderSnapshot?: OrderPrintSnapshot;
  subtotalAmountMinor: number;
  discountAmountMinor: number;
  taxAmountMinor: number;
  taxLabel: string;
  serviceChargeAmountMinor: number;
  serviceChargeLabel: string;
  deliveryFeeAmountMinor: number;
  /** A tip that the total already holds. */
  includedTipAmountMinor?: number;
  totalAmountMinor: number;
}

export interface ChargeScreenProps extends Bill {
  visible: boolean;
  /** Fills its host instead of being raised above every screen. */
  inline?: boolean;
  restaurantId: string;
  /** Gives the phone prefix of Link Pay. */
  restaurantCountryCode?: string | null;
  staffName: string;
  /** Stored with a link, so that its checkout can be resumed. */
  checkoutDraft?: TabDraft;
  /** True unless set. */
  allowPaymentLinks?: boolean;
  /** Of a whole table, or of an order that has no tab. */
  namedBill?: NamedBill;

  /** Both answer the payment once its prints are on their way, and the confirmation can repeat those. Failures are shown. */
  onCompleteCash(cashReceivedMinor: number, tipMinor: number): Promise<CheckoutPayment>;
  onCompleteCard(): Promise<CheckoutPayment>;
  /** Offers "Pay later". On success the owner closes the screen. */
  onPayLater?(): Promise<unknown>;
  preparePaymentLinkSnapshot(): Promise<OrderPrintSnapshot>;
  onLinkPaymentStarted(): void;
  /** Done was pressed on the confirmation. */
  onFinished(): void;
  /** Called once the screen has moved out. */
  onCancel(): void;
}

export const namedBillOf = ({ namedBill, tab }: ChargeScreenProps): NamedBill =>
  namedBill ?? { name: posTabTitle(tab), ticketIds: [tab.id] };
