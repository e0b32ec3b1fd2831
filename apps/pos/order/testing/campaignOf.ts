import { campaignTerms } from '@local-backend/seed/menu/demoCampaigns';
import { readCampaign } from '../data/readCampaign';
import type { Campaign, CampaignConfiguration } from '../model/campaigns/campaign';

/** A combinable campaign on every item, all week, but for the terms given. */
export function campaignOf(id: string, terms: Partial<CampaignConfiguration>): Campaign {
  return readCampaign({
    id,
    configuration: campaignTerms({ name: id, rewardType: 'percentage', ...terms }),
  })!;
}
