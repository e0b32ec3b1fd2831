import { createRestaurant } from '@local-backend/testing/createRestaurant';
import { expect, it, onTestFinished, vi } from 'vitest';
import { addDays } from '@/lib/zonedTime';
import { signedInDevice } from '@/session/testing/signedInDevice';
import { isForecast, mergeForecast, type WeatherDay } from '../model/weather';
import { DAY } from '../testing/bookingFixtures';

const sky = { temperature: 20, icon: 'rain', conditions: 'Rain' };
const dayOf = (date: string): WeatherDay => ({ ...sky, date, minimum: null, maximum: null, hours: [] });

it.each([
  { date: '2026-02-30' },
  { minimum: undefined },
  { hours: Array(26).fill({ ...sky, time: '12:00', precipitation: 0 }) },
])('refuses a forecast with one bad day (%#)', (fault) => {
  expect(isForecast([dayOf(DAY)])).toBe(true);
  expect(isForecast([dayOf(DAY), { ...dayOf(DAY), ...fault }])).toBe(false);
});

it('keeps the 180 newest dates, fresh days replacing known ones', () => {
  const known = Array.from({ length: 180 }, (_, day) => dayOf(addDays(DAY, -day)));
  const fresh = [dayOf(addDays(DAY, 1)), { ...dayOf(DAY), icon: 'snow' }];
  const merged = mergeForecast(known, fresh);
  expect([merged.length, merged[0]?.date, merged.at(-2)?.icon]).toEqual([180, addDays(DAY, -178), 'snow']);
});

it('shows the stored forecast in an outage, and asks again a minute after a stale answer', async () => {
  const restaurant = await createRestaurant({ only: ['team'] });
  const device = await signedInDevice(restaurant);
  const { watchWeather } = await device.start(() => import('./weatherWatch'));
  let shown: WeatherDay[] = [];
  const watch = () =>
    watchWeather(restaurant.restaurantId, DAY, (days) => {
      shown = days;
    });

  const stop = watch();
  await vi.waitFor(() => expect(shown).toHaveLength(14));
  stop();

  shown = [];
  const server = vi.fn(async () => Response.json({}, { status: 500 }));
  device.fetch = (url, init) => (String(url).includes('/weather') ? server() : fetch(url, init));
  onTestFinished(watch());
  await vi.waitFor(() => expect(server).toHaveResolved());
  expect(shown).toHaveLength(14);

  // The minute below passes in an instant, in which the connection's own requests would seem to go unanswered.
  device.fetch = async (url) => (String(url).includes('/weather') ? server() : Response.json({}));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  server.mockImplementation(async () =>
    Response.json({ days: [dayOf('2026-07-30')], configured: true, stale: true }),
  );
  await vi.waitUntil(() => {
    if (shown.length === 15) return true;
    device.setAppState('background');
    device.setAppState('active');
  });
  server.mockClear();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(server).toHaveBeenCalledOnce();
});
