import { dialPrefix } from '@/lib/phoneNumbers';
import type { Store } from '@/lib/store';
import type { DeliveryDetails, NewOrderType } from '@/tabs/model/tabTypes';
import type { Coordinates, DeliveryLookupSettings, PlacePrediction } from '../../model/addressLookup';
import { type Cursor, cursorAt } from '../../model/postcodeEntry';

export type CustomerPanel = 'pickup' | 'delivery';

export interface SearchState {
  suggestions: PlacePrediction[];
  /** A search is waiting or running, or a suggestion is being selected. */
  searchBusy: boolean;
  searchError: string;
  /** The last search ended with an answer. */
  searched: boolean;
}

interface AddressState extends SearchState {
  /** The details' address is a chosen or known one, and not text being typed. */
  addressConfirmed: boolean;
  /** An address that came with the customer, and so without coordinates. */
  savedAddress: string;
  savedFee: number | null;
  point: Coordinates | null;
  searchText: string;
  keypadWanted: boolean;
  cursor: Cursor;
}

export interface NewTabState extends AddressState {
  /** Null while the menu of order types shows. */
  panel: CustomerPanel | null;
  phone: string;
  phoneTouched: boolean;
  /** Null until the phone number has been looked up. */
  details: DeliveryDetails | null;
  busyKey: NewOrderType | null;
  error: string;
  /** Counts lookups and creates, so that the same failure twice is told twice. */
  attempts: number;
  deliveryAttempted: boolean;

  settings: DeliveryLookupSettings | null;
  settingsError: string;
  origin?: Coordinates;
  /** Raised to run the same search again. */
  searchTrigger: number;
  /** As shown and sent, with staff's steps. */
  deliveryFee: number | null;
  quoteError: string;
}

/** What the parts of the form share. */
export interface FormContext {
  restaurantId: string;
  store: Store<NewTabState>;
  patch(change: Partial<NewTabState>): void;
  dismissKeyboard(): void;
}

export interface NewTabSeed {
  panel?: CustomerPanel;
  details?: DeliveryDetails;
  phone?: string;
  countryCode?: string;
}

export const NO_SEARCH: SearchState = {
  suggestions: [],
  searchBusy: false,
  searchError: '',
  searched: false,
};

export const NO_ADDRESS: AddressState = {
  ...NO_SEARCH,
  addressConfirmed: false,
  savedAddress: '',
  savedFee: null,
  point: null,
  searchText: '',
  keypadWanted: false,
  cursor: cursorAt(0),
};

export function knownAddress({ address, deliveryFeeMinor }: DeliveryDetails): Partial<AddressState> {
  return address ? { addressConfirmed: true, savedAddress: address, savedFee: deliveryFeeMinor ?? null } : {};
}

export function initialNewTabState({ panel, details, phone, countryCode }: NewTabSeed): NewTabState {
  const givenPhone = details?.phone || phone;
  return {
    ...NO_ADDRESS,
    ...(details && knownAddress(details)),
    panel: panel ?? null,
    phone: givenPhone || dialPrefix(countryCode),
    phoneTouched: Boolean(givenPhone),
    details: details ?? null,
    busyKey: null,
    error: '',
    attempts: 0,
    deliveryAttempted: false,
    settings: null,
    settingsError: '',
    searchTrigger: 0,
    deliveryFee: details?.deliveryFeeMinor ?? null,
    quoteError: '',
  };
}

export const isPostcodeMode = ({ settings }: NewTabState): boolean => settings?.mode === 'postcode';

export const canEnterAddress = ({ panel, details, settings }: NewTabState): boolean =>
  panel === 'delivery' && details !== null && settings !== null;

export const isKeypadShown = (state: NewTabState): boolean =>
  canEnterAddress(state) && isPostcodeMode(state) && state.keypadWanted;

export const isNameRequired = ({ deliveryAttempted, panel, details }: NewTabState): boolean =>
  deliveryAttempted && panel !== 'pickup' && details?.name.trim() === '';
