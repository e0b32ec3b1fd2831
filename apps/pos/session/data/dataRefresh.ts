import type { Unsubscribe } from '@/lib/listeners';

export const DATA_REFRESH_TOPICS = ['menu', 'reservations', 'campaigns'] as const;
export type DataRefreshTopic = (typeof DATA_REFRESH_TOPICS)[number];

type Reload = () => unknown;

const reloads = new Map<string, Set<Reload>>();
const keyOf = (restaurantId: string, topic: DataRefreshTopic) => `${restaurantId}:${topic}`;

/** Registers what to reload when staff press "Refresh" on the notice that a topic has changed. */
export function onDataRefresh(restaurantId: string, topic: DataRefreshTopic, reload: Reload): Unsubscribe {
  const key = keyOf(restaurantId, topic);
  reloads.set(key, (reloads.get(key) ?? new Set<Reload>()).add(reload));
  return () => {
    const registered = reloads.get(key);
    registered?.delete(reload);
    if (registered?.size === 0) reloads.delete(key);
  };
}

/** Starts every reload of the topic at once, and fails with the first failure among them. */
export async function refreshData(restaurantId: string, topic: DataRefreshTopic): Promise<void> {
  const registered = [...(reloads.get(keyOf(restaurantId, topic)) ?? [])];
  await Promise.all(registered.map(async (reload) => reload()));
}
