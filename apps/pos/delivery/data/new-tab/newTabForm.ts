import { errorMessage } from '@/lib/errors';
import { createLatestRequest } from '@/lib/latestRequest';
import { joined } from '@/lib/listeners';
import { dialPrefix } from '@/lib/phoneNumbers';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import { type DeliveryDetails, type NewOrderType, normalizeDeliveryDetails } from '@/tabs/model/tabTypes';
import { lookupNumber, mergeCustomer, pickupDetails } from '../../model/customerDetails';
import { lookupDeliveryCustomer, lookupPickupCustomer } from '../customerLookup';
import { createAddressSearch } from './addressSearch';
import { createDeliveryFee } from './deliveryFee';
import { createLookupSettings } from './lookupSettings';
import {
  type FormContext,
  initialNewTabState,
  knownAddress,
  type NewTabSeed,
  type NewTabState,
  NO_ADDRESS,
} from './newTabState';

export type CreateTab = (orderType: NewOrderType, details?: DeliveryDetails) => Promise<void>;

/** What the form needs of the screen that shows it. */
export interface NewTabHost {
  onCreate: CreateTab;
  onClose(): void;
  focusName(): void;
  dismissKeyboard(): void;
}

export type NewTabForm = ReturnType<typeof createNewTabForm>;

const NAME_MISSING = 'Enter a name for this delivery order.';

/** The choice of an order type and of its customer. It writes nothing: the result goes to `onCreate`. */
export function createNewTabForm(restaurantId: string, seed: NewTabSeed, host: NewTabHost) {
  const store = createStore(initialNewTabState(seed));
  const patch = (change: Partial<NewTabState>) => patchStore(store, change);
  const context: FormContext = { restaurantId, store, patch, dismissKeyboard: host.dismissKeyboard };
  const settings = createLookupSettings(context);
  const address = createAddressSearch(context);
  const fee = createDeliveryFee(context);
  const lookups = createLatestRequest();

  async function findCustomer(phone: string) {
    if (store.get().panel === 'pickup') return lookupPickupCustomer(restaurantId, phone);
    const [customer] = await Promise.all([lookupDeliveryCustomer(restaurantId, phone), settings.loaded()]);
    return customer;
  }

  async function lookUp() {
    const before = store.get();
    if (before.busyKey) return;
    patch({ attempts: before.attempts + 1 });
    const phone = lookupNumber(before.phone);
    if (!phone) return patch({ error: 'Enter a phone number with its country code.' });
    const signal = lookups.begin();
    patch({ busyKey: 'delivery', error: '' });
    try {
      const customer = await findCustomer(phone);
      if (signal.aborted) return;
      const held = store.get().details;
      const details = mergeCustomer(phone, customer, held);
      // An address that staff began to type meanwhile is no known one, and the old fee is not its fee.
      const isRetyped = held?.address !== before.details?.address;
      const isPickup = before.panel === 'pickup';
      patch({ details, busyKey: null, ...(!isPickup && !isRetyped && knownAddress(details)) });
      if (isPickup || store.get().addressConfirmed) host.dismissKeyboard();
    } catch (error) {
      if (signal.aborted) return;
      patch({ error: errorMessage(error, 'Customer lookup failed. Try again.'), busyKey: null });
    }
  }

  function finishedDelivery(): DeliveryDetails {
    patch({ deliveryAttempted: true });
    const { details, addressConfirmed, deliveryFee, quoteError } = store.get();
    if (details?.name.trim() === '') {
      host.focusName();
      throw new Error(NAME_MISSING);
    }
    if (!details || !addressConfirmed || deliveryFee === null || quoteError) {
      throw new Error('Select a delivery address and wait for its delivery cost.');
    }
    return normalizeDeliveryDetails({ ...details, deliveryFeeMinor: deliveryFee });
  }

  function finishedDetails(orderType: NewOrderType): DeliveryDetails | undefined {
    if (orderType === 'delivery') return finishedDelivery();
    if (orderType !== 'pickup') return undefined;
    const { details } = store.get();
    if (!details) throw new Error('Enter a phone number first.');
    return pickupDetails(details);
  }

  async function create(orderType: NewOrderType) {
    if (store.get().busyKey) return;
    patch({ busyKey: orderType, error: '', attempts: store.get().attempts + 1 });
    try {
      await host.onCreate(orderType, finishedDetails(orderType));
      host.onClose();
    } catch (error) {
      patch({ error: errorMessage(error, 'The tab could not be opened.') });
    } finally {
      patch({ busyKey: null });
    }
  }

  return {
    state: store as ReadableStore<NewTabState>,
    address,
    stepFee: fee.step,
    lookUp,
    create,
    typePhone: (phone: string) => patch({ phone, phoneTouched: true, error: '' }),
    changePhone: () => patch({ ...NO_ADDRESS, details: null, error: '', deliveryAttempted: false }),

    /** Runs until the returned function is called, which also drops every answer still awaited. */
    start() {
      return joined([
        settings.start(),
        address.start(),
        fee.startQuoting(),
        fee.startLocating(),
        lookups.cancel,
      ]);
    },

    /** The restaurant's country may become known after the form has opened. */
    setCountry(countryCode?: string) {
      if (!store.get().phoneTouched) patch({ phone: dialPrefix(countryCode) });
    },

    async choose(orderType: NewOrderType) {
      if (orderType !== 'pickup' && orderType !== 'delivery') return create(orderType);
      patch({ panel: orderType, error: '' });
      // A pickup holds no address, but its customer may have one.
      if (orderType === 'delivery' && lookupNumber(store.get().phone)) await lookUp();
    },

    editDetails(change: Pick<Partial<DeliveryDetails>, 'name' | 'instructions'>) {
      const { details, error } = store.get();
      const isMended = error === NAME_MISSING && change.name?.trim();
      if (details) patch({ details: { ...details, ...change }, error: isMended ? '' : error });
    },
  };
}
