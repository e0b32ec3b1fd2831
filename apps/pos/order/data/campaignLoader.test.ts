import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { expect, it, onTestFinished } from 'vitest';
import { testDevice } from '@/platform/testing/testDevice';

it('follows the back office, and keeps the last campaigns but is not ready while loads fail', async () => {
  const { url, restaurantId, session, sql } = await createRestaurant({ only: ['menu'] });
  const device = testDevice(url);
  const app = await device.start(async () => {
    await (await import('@/backend/client')).getSupabaseClient().auth.setSession(session);
    return { ...(await import('./campaignLoader')), ...(await import('@/session/data/dataRefresh')) };
  });
  const loader = app.createCampaignLoader(restaurantId, 'GBP');
  onTestFinished(loader.start());
  const names = () => loader.get().campaigns.map(({ configuration }) => configuration.name);
  await expect.poll(names, { timeout: 10_000 }).toHaveLength(6);

  const change = (name: string, assignment: string) =>
    sql(
      `update marketing_campaigns set ${assignment} where restaurant_id = $1 and configuration ->> 'name' = $2`,
      [restaurantId, name],
    );
  await change('Pizza week', `status = 'paused'`);
  await change('Dessert trio', `configuration = configuration || '{"coverage": ["online"]}'`);
  await change('House cocktails', `currency = 'EUR'`);
  await change('Espresso on us', `configuration = configuration || '{"rewardType": "points"}'`);
  await expect.poll(names, { timeout: 10_000 }).toEqual(['Welcome offer', 'Free delivery over £60']);

  const { campaigns } = loader.get();
  device.online.set(false);
  await expect(app.refreshData(restaurantId, 'campaigns')).rejects.toThrow('Campaigns could not refresh.');
  expect(loader.get()).toMatchObject({ ready: false, campaigns });

  device.online.set(true);
  await app.refreshData(restaurantId, 'campaigns');
  expect(loader.get()).toMatchObject({ ready: true, error: null });
  expect(loader.get().campaigns).toBe(campaigns);

  device.loseNextAnswer('marketing_campaigns');
  await app.refreshData(restaurantId, 'campaigns').catch(() => {});
  await expect.poll(() => loader.get().ready, { timeout: 15_000 }).toBe(true);
});
