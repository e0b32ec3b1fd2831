import { joined, type Unsubscribe } from '@/lib/listeners';
import { createStore, whenState } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { pendingLinks } from '@/payments/data/links/pendingLinks';
import { session } from '@/session/data/sessionStore';
import { type CampaignsState, createCampaignLoader } from '../campaignLoader';
import type { DeskTill } from './deskState';
import { type KeptOrders, readKeptOrders } from './keptOrders';
import { createOrderDesks, type OrderDesks } from './orderDesks';
import { openCounterOrder } from './switchingOrders';

/** What the till was at before a restart. Its desks begin with that, so they wait until it has been read. */
export const keptOrders = createStore<KeptOrders | null>(null);
let running: { desks: OrderDesks; end: Unsubscribe } | null = null;

/** Why the campaigns are not there, for staff to read. */
export const campaignsError = createStore<CampaignsState['error']>(null);

/** Nothing is stored or charged without the campaigns, so they are kept current for as long as that takes. */
function followCampaigns(desks: OrderDesks): Unsubscribe {
  const { id } = desks.till.restaurant;
  return storeEffect(
    session,
    (state) => [state.locationCurrency],
    ({ locationCurrency }) => {
      const loader = createCampaignLoader(id, locationCurrency);
      const share = ({ campaigns, now, ready, error }: CampaignsState): undefined => {
        desks.surround({ campaigns, now, campaignsReady: ready });
        campaignsError.set(error);
      };
      const run = (isNeeded: boolean) => (isNeeded ? loader.start() : undefined);
      return joined([
        storeEffect(loader, (state) => [state], share),
        storeEffect(desks.needPrices, (isNeeded) => [isNeeded], run),
      ]);
    },
  );
}

/** The till's desks. They outlive the order screen, which every lock removes. */
export function orderDesksOf(till: DeskTill): OrderDesks {
  if (!running) {
    const kept = keptOrders.get() ?? {};
    const desks = createOrderDesks(till, kept);
    running = { desks, end: joined([followCampaigns(desks), desks.end]) };
    const isNew = Object.keys(kept).length === 0;
    // Until the stored links are known, any tab may be one that a customer is about to pay.
    if (isNew) void whenState(pendingLinks, (links) => links.ready).then(() => openCounterOrder(desks));
  }
  return running.desks;
}

/** For as long as the till is at its location. */
export function holdOrderDesks(restaurantId: string): Unsubscribe {
  let isOver = false;
  void readKeptOrders(restaurantId).then((kept) => isOver || keptOrders.set(kept));
  return () => {
    isOver = true;
    keptOrders.set(null);
    running?.end();
    running = null;
  };
}
