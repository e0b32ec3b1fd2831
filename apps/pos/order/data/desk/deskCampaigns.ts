import { session } from '@/app/session/data/sessionStore';
import type { Unsubscribe } from '@/lib/listeners';
import { storeEffect } from '@/lib/storeEffect';
import { createCampaignLoader } from '../campaignLoader';
import type { OrderDesk } from './orderDesk';
import { isInWork } from './orderState';

/** Without its campaigns, what staff have left unsaved on another screen or behind a lock would stay so. */
export function followCampaigns({ till, state, update }: OrderDesk): Unsubscribe {
  return storeEffect(
    session,
    ({ locationCurrency }) => [locationCurrency],
    ({ locationCurrency }) => {
      const loader = createCampaignLoader(till.restaurant.id, locationCurrency);
      const stopPassingOn = storeEffect(
        loader,
        (loaded) => [loaded],
        // The desk keeps the last ones after a lock, so that its order is not shown at the full price meanwhile.
        ({ campaigns, now, ready, error }) =>
          void update({ ...(ready && { campaigns }), now, campaignsReady: ready, campaignsError: error }),
      );
      const stopLoading = storeEffect(
        state,
        (desk) => [isInWork(desk)],
        (desk) => (isInWork(desk) ? loader.start() : undefined),
      );
      return () => {
        stopLoading();
        stopPassingOn();
      };
    },
  );
}
