import { session } from '@/app/session/data/sessionStore';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { createStore } from '@/lib/store';
import { storeEffect } from '@/lib/storeEffect';
import { type CampaignsState, createCampaignLoader } from '../campaignLoader';
import type { DeskTill } from './deskState';
import { createOrderDesks, type OrderDesks } from './orderDesks';

let running: { desks: OrderDesks; end: Unsubscribe } | null = null;

/** Why the campaigns are not there, for staff to read. */
export const campaignsError = createStore<CampaignsState['error']>(null);

/** Keeps the campaigns current for as long as an order is on the screen, or not stored yet. */
function priceOrders(desks: OrderDesks): Unsubscribe {
  const { id } = desks.till.restaurant;
  return storeEffect(
    session,
    (state) => [state.locationCurrency],
    ({ locationCurrency }) => {
      const loader = createCampaignLoader(id, locationCurrency);
      return joined([
        storeEffect(
          loader,
          (state) => [state],
          ({ campaigns, now, ready, error }) => {
            desks.surround({ campaigns, now, campaignsReady: ready });
            campaignsError.set(error);
            return undefined;
          },
        ),
        storeEffect(
          desks.needPrices,
          (areNeeded) => [areNeeded],
          (areNeeded) => (areNeeded ? loader.start() : undefined),
        ),
      ]);
    },
  );
}

/** The till's desks. They outlive the order screen, which every lock removes. */
export function orderDesksOf(till: DeskTill): OrderDesks {
  if (running?.desks.till.register.id === till.register.id) return running.desks;
  running?.end();
  const desks = createOrderDesks(till);
  running = { desks, end: joined([priceOrders(desks), desks.end]) };
  return desks;
}

/** They end with their location. */
export const holdOrderDesks =
  (_restaurantId: string): Unsubscribe =>
  () => {
    running?.end();
    running = null;
  };
