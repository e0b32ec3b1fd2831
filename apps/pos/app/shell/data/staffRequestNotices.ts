import { getSupabaseClient } from '@/backend/client';
import { readWithDeadline } from '@/backend/readWithDeadline';
import { answerOf } from '@/backend/rpc';
import { watchRealtime } from '@/backend/watchRealtime';
import type { Unsubscribe } from '@/lib/listeners';
import { navigation } from '@/session/data/navigation';
import { openTable } from '@/tabs/data/handOffs';
import type { NoticeInput } from '@/ui/notices/notice';
import { showNotices } from '@/ui/notices/showNotices';

interface StaffRequest {
  id: string;
  table_id: string;
  display_name: string | null;
  staff_requested_at: string;
  table: { name: string | null; room_id: string | null; room: { name: string | null } | null } | null;
}

async function readRequests(restaurantId: string, signal: AbortSignal): Promise<StaffRequest[]> {
  const request = getSupabaseClient()
    .from('table_sessions')
    .select(
      'id,table_id,display_name,staff_requested_at,table:restaurant_tables(name,room_id,room:restaurant_rooms(name))',
    )
    .eq('restaurant_id', restaurantId)
    .is('ended_at', null)
    .not('staff_requested_at', 'is', null)
    .order('staff_requested_at');
  return (await answerOf(request, signal)) as StaffRequest[];
}

function noticeOf({ table_id: tableId, display_name: sessionName, table }: StaffRequest): NoticeInput {
  const roomId = table?.room_id;
  return {
    kind: 'info',
    background: true,
    title: 'Staff needed',
    message: [table?.room?.name, sessionName || table?.name || 'Table'].filter(Boolean).join(' · '),
    onPress: roomId ? () => openTable({ tableId, roomId }) : undefined,
  };
}

/** Announces each table that calls for staff once, on whatever screen they are working. */
export function watchStaffRequests(restaurantId: string): Unsubscribe {
  const handledAt = new Map<string, string>();

  async function announceNewRequests(life: AbortSignal) {
    const requests = await readWithDeadline((signal) => readRequests(restaurantId, signal), life);
    if (life.aborted) return;
    const unheard = requests.filter(({ id, staff_requested_at: at }) => handledAt.get(id) !== at);
    for (const { id, staff_requested_at: at } of unheard) handledAt.set(id, at);
    // Together, since one would replace another. Table service shows its requests itself.
    if (navigation.get().screen !== 'restaurant-floor') showNotices(unheard.map(noticeOf));
  }

  return watchRealtime({
    name: `staff-request-notices:${restaurantId}`,
    table: 'table_sessions',
    filter: `restaurant_id=eq.${restaurantId}`,
    refresh: announceNewRequests,
  });
}
