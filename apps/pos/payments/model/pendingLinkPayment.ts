import type { OrderPrintSnapshot, PrintDocument } from '@/printing/model/documents/printDocument';
import type { Tab } from '@/tabs/model/tab';
import type { TabDraft } from '@/tabs/model/tabDraft';
import type { CheckoutPayment } from './checkoutPayment';

export type ChargedTab = Tab & {
  /** Set when the tab is already an unpaid order in the kitchen, which then gets no second ticket. */
  deferredOrderId?: string;
};

export type LinkDelivery = 'sms' | 'qr';

/** A payment link or QR payment that the customer has yet to pay. It is stored as JSON, one for each tab. */
export type PendingLinkPayment = {
  tab: ChargedTab;
  restaurantId: string;
  staffName: string;
  taxLabel: string;
  totalAmountMinor: number;
  /** What the charge screen showed, for going back to it. */
  checkoutDraft?: TabDraft;
  restaurantCountryCode?: string | null;
  payableAmounts?: Pick<
    CheckoutPayment,
    'taxAmountMinor' | 'discountAmountMinor' | 'serviceChargeAmountMinor'
  >;
  delivery: LinkDelivery;
  phone: string;
  printSnapshot: OrderPrintSnapshot;

  // The marks of its delivery, which are only ever set.
  initialDeliveryStarted?: boolean;
  sent?: boolean;
  /** The slip once it has been made, so that every print is of the same link. */
  qrDocument?: PrintDocument;
  qrPrinted?: boolean;

  /** Staff have gone on to another method. The customer can still pay it, and its order is then owed its paper. */
  givenUp?: boolean;

  /** Loaded from storage, not made in this run. Never stored. */
  restored?: boolean;
};
