import { getSupabaseClient } from '@/backend/client';
import { getPosDeviceId } from '@/backend/deviceId';
import type { RowChange } from '@/backend/realtimeChannel';
import { answerOf } from '@/backend/rpc';
import { watchRealtime } from '@/backend/watchRealtime';
import { backendNow } from '@/lib/backendTime';
import { joined, type Unsubscribe } from '@/lib/listeners';

const TABLE = 'pos_tab_edit_occupancy';

type OccupancyRow = { tab_id: string; device_id: string; expires_at: string };

async function readOccupancy(restaurantId: string, signal: AbortSignal): Promise<OccupancyRow[]> {
  const query = getSupabaseClient()
    .from(TABLE)
    .select('tab_id,device_id,expires_at')
    .eq('restaurant_id', restaurantId)
    .gt('expires_at', new Date(backendNow()).toISOString());
  return (await answerOf(query, signal)) as OccupancyRow[];
}

/** Tells which tabs other devices are editing, whenever that changes. */
export function watchTabOccupancy(
  restaurantId: string,
  onChange: (busyTabIds: ReadonlySet<string>) => void,
): Unsubscribe {
  let rows = new Map<string, OccupancyRow>();
  let changesDuringLoad: RowChange[] | null = null;
  let deviceId: string | null = null;
  let published = '';

  function publish() {
    if (deviceId === null) return;
    const busyIds = [...rows.values()]
      .filter((row) => row.device_id !== deviceId && Date.parse(row.expires_at) > backendNow())
      .map((row) => row.tab_id)
      .sort();
    if (busyIds.join() === published) return;
    published = busyIds.join();
    onChange(new Set(busyIds));
  }

  function apply(change: RowChange) {
    if (change.eventType === 'DELETE') rows.delete(String(change.old.tab_id));
    else rows.set(String(change.new.tab_id), change.new as OccupancyRow);
  }

  async function load(life: AbortSignal) {
    deviceId = await getPosDeviceId();
    const changes: RowChange[] = [];
    changesDuringLoad = changes;
    try {
      const loaded = await readOccupancy(restaurantId, life);
      if (life.aborted) return;
      rows = new Map(loaded.map((row) => [row.tab_id, row]));
      // What was heard meanwhile may be newer than the answer.
      changes.forEach(apply);
      publish();
    } finally {
      changesDuringLoad = null;
    }
  }

  const stopWatching = watchRealtime({
    name: `tab-occupancy:${restaurantId}`,
    table: TABLE,
    filter: `restaurant_id=eq.${restaurantId}`,
    refresh: load,
    changed(change) {
      changesDuringLoad?.push(change);
      apply(change);
      publish();
    },
  });
  // A lease that runs out causes no event.
  const expiryCheck = setInterval(publish, 1_000);
  return joined([stopWatching, () => clearInterval(expiryCheck)]);
}
