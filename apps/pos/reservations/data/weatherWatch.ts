import { foregroundTask } from '@/backend/foregroundTask';
import { callWebApi } from '@/backend/webApi';
import { isRecord, parseJson } from '@/lib/json';
import { createTimer } from '@/lib/timer';
import { keyValue } from '@/platform/keyValue';
import { isForecast, mergeForecast, type WeatherDay } from '../model/weather';

const REFRESH_MS = 30 * 60_000;
const STALE_RETRY_MS = 60_000;
const REQUEST_LIMIT_MS = 45_000;
const UNAVAILABLE = 'The weather is unavailable.';

async function fetchForecast(restaurant: string, from: string, signal: AbortSignal) {
  const answer = await callWebApi('/api/pos/weather', {
    query: { restaurant, from },
    signal,
    limitMs: REQUEST_LIMIT_MS,
    signedOut: UNAVAILABLE,
    failed: UNAVAILABLE,
  });
  if (!isRecord(answer) || !isForecast(answer.days)) throw new Error(UNAVAILABLE);
  return { days: answer.days, stale: answer.configured === true && answer.stale === true };
}

/** Publishes the stored forecast, then each fresh one, until the returned function is called. */
export function watchWeather(restaurantId: string, from: string, publish: (days: WeatherDay[]) => void) {
  const cacheKey = `korvel:reservation-weather:v1:${restaurantId}`;
  const staleRetry = createTimer();
  let days: WeatherDay[] = [];
  let stopped = false;

  async function readCache() {
    const stored = parseJson(await keyValue.getItem(cacheKey));
    if (isForecast(stored)) days = stored;
    if (!stopped) publish(days);
  }

  async function refresh(signal: AbortSignal) {
    await cacheRead;
    const fresh = await fetchForecast(restaurantId, from, signal);
    if (stopped) return;
    days = mergeForecast(days, fresh.days);
    publish(days);
    if (fresh.stale) staleRetry.start(STALE_RETRY_MS, task.start);
    await keyValue.setItem(cacheKey, JSON.stringify(days));
  }

  // Nobody is told of a failure: what is shown stays, and the next refresh tries again.
  const ignore = () => {};
  const cacheRead = readCache().catch(ignore);
  const task = foregroundTask((signal) => refresh(signal).catch(ignore), REFRESH_MS);
  task.start();

  return () => {
    stopped = true;
    staleRetry.cancel();
    task.stop();
  };
}
