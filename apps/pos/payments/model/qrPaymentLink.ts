/** What the web API answers when a payment link is created to be scanned from a printed slip. */
export type QrPaymentLink = {
  /** A PNG data URL. */
  qrImage: string;
  /** Modules per side of the symbol, 21 to 177. */
  qrModules: number;
  url: string;
  currency: string;
  totalAmountMinor: number;
  placedAt: string;
  restaurantName: string;
  isTest: boolean;
};
