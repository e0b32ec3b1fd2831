/*
 * Keeps one campaign loader per restaurant and currency, starts it while `active`, and returns its
 * state. What `start` returns serves as the effect's clean-up.
 */
import { useEffect, useMemo } from 'react';
import { useStore } from '@/lib/useStore';
import { type CampaignsState, createCampaignLoader } from '../data/campaignLoader';

/** The restaurant's campaigns, kept current while `active`. */
export function usePosCampaigns(restaurantId: string, currency: string, active: boolean): CampaignsState {
  const loader = useMemo(() => createCampaignLoader(restaurantId, currency), [restaurantId, currency]);
  useEffect(() => (active ? loader.start() : undefined), [loader, active]);
  return useStore(loader);
}
