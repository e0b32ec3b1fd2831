import { StyleSheet, View } from 'react-native';
import { compareText } from '@/lib/collections';
import { useStore } from '@/lib/useStore';
import { DragScrollView } from '@/platform/scrolling';
import { Touchable } from '@/ui/buttons/Touchable';
import { GlassSurface } from '@/ui/glass/GlassSurface';
import { FULLY_ROUNDED, layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import type { TableService } from '../../data/service/tableService';
import { STAFF_CALL_COLOR } from '../../model/sessionBadge';
import type { TableSession } from '../../model/tableSession';

const BANNER_HEIGHT = 45;

function StaffCallBanner({ place, onDone }: { place: string; onDone(): void }) {
  return (
    <GlassSurface fitContent backgroundColor={STAFF_CALL_COLOR} borderRadius={BANNER_HEIGHT / 2}>
      <View role="alert" style={[layout.row, styles.banner]}>
        <Text weight="medium" color="#FFFFFF">{`${place} · Staff needed`}</Text>
        <Touchable
          aria-label={`Mark staff request for ${place} done`}
          hitSlop={6}
          onPress={onDone}
          style={styles.done}
        >
          <Text weight="medium" color={STAFF_CALL_COLOR}>
            Done
          </Text>
        </Touchable>
      </View>
    </GlassSurface>
  );
}

/** The tables that have called for staff, the longest waiting first. */
export function StaffCallBanners({ service, sessions }: { service: TableService; sessions: TableSession[] }) {
  const rooms = useStore(service.plan.store, (state) => state.rooms);
  const { answeredCalls, selection } = useStore(service.store);
  const calls = sessions
    .flatMap(({ id, display_name, table, staff_requested_at: requestedAt }) => {
      if (!requestedAt || requestedAt === answeredCalls[id]) return [];
      const room = rooms.find((each) => each.id === table?.room_id);
      return {
        id,
        requestedAt,
        place: [room?.name, display_name ?? table?.name ?? 'Table'].filter(Boolean).join(' · '),
      };
    })
    .sort((a, b) => compareText(a.requestedAt, b.requestedAt));

  if (calls.length === 0) return null;
  return (
    <View style={[styles.strip, selection && styles.belowSelection]}>
      <DragScrollView horizontal showsHorizontalScrollIndicator={false} style={styles.scroller}>
        <View style={[layout.row, styles.banners]}>
          {calls.map(({ id, requestedAt, place }) => (
            <StaffCallBanner key={id} place={place} onDone={() => service.finishStaffCall(id, requestedAt)} />
          ))}
        </View>
      </DragScrollView>
    </View>
  );
}

const styles = StyleSheet.create({
  strip: {
    position: 'absolute',
    top: 16,
    left: 20,
    right: 20,
    alignItems: 'flex-start',
    pointerEvents: 'box-none',
  },
  /** Clear of the buttons of the selection's frame. */
  belowSelection: { top: 62 },
  scroller: { maxWidth: '100%' },
  banners: { gap: 12 },
  banner: { height: BANNER_HEIGHT, gap: 14, paddingLeft: 18, paddingRight: 6 },
  done: {
    height: 33,
    justifyContent: 'center',
    paddingHorizontal: 16,
    borderRadius: FULLY_ROUNDED,
    backgroundColor: '#FFFFFF',
  },
});
