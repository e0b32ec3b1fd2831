/*
 * Places the week's booking cards in a layer that follows the calendar's camera. Pan and zoom
 * reach that layer as live values, so moving it needs no React render. When the week is crowded, a
 * reaction to the camera also picks the region whose cards are mounted, and only a change of
 * region renders the list again.
 */
import { memo, startTransition, useCallback, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useAnimatedReaction } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { sumBy } from '@/lib/collections';
import type { CalendarBounds } from '../../model/calendar/calendarCamera';
import { type CalendarRow, cardTop } from '../../model/calendar/calendarLayout';
import { LEFT, TOP, WEEK_WIDTH } from '../../model/calendar/calendarMetrics';
import { cardsWithin, NOWHERE, regionToMount } from '../../model/calendar/mountedRegion';
import type { ReservationExperience } from '../../model/experience';
import type { TimeFormat } from '../../model/reservationTime';
import { BookingCard } from './BookingCard';
import type { LiveCamera } from './useCalendarCamera';
import { ZoomLayer } from './ZoomBox';

/** Up to this many cards are all mounted, and no gesture renders anything. */
const FEW_CARDS = 150;

interface BookingCardsProps {
  camera: LiveCamera;
  bounds: CalendarBounds;
  rows: readonly CalendarRow[];
  filledHeight: number;
  experiences: readonly ReservationExperience[];
  timeFormat: TimeFormat;
}

/** In a crowded week, the part of the content around the viewport. It moves on in strides, not every frame. */
function useMountedRegion({ x, y, zoom }: LiveCamera, bounds: CalendarBounds, isCrowded: boolean) {
  // A crowded week starts from NOWHERE, until the reaction reports the first region.
  const [region, setRegion] = useState(NOWHERE);
  // The transition marks this render as one that may be interrupted, so mounting many cards gives
  // way to more urgent updates.
  const mount = useCallback((next: typeof region) => startTransition(() => setRegion(next)), []);
  useAnimatedReaction(
    () => (isCrowded ? regionToMount({ x: x.get(), y: y.get(), zoom: zoom.get() }, bounds) : null),
    (next, previous) => {
      // Regions are compared by content, so frames that yield an equal one schedule nothing on the
      // React thread. The null of an uncrowded week is skipped as well.
      if (next && JSON.stringify(next) !== JSON.stringify(previous)) scheduleOnRN(mount, next);
    },
  );
  return isCrowded ? region : null;
}

export const BookingCards = memo(function BookingCards(props: BookingCardsProps) {
  const { camera, bounds, rows, filledHeight, experiences, timeFormat } = props;
  // The count covers the whole week: 150 cards are all mounted, and the 151st brings in the
  // region.
  const region = useMountedRegion(camera, bounds, sumBy(rows, (row) => row.placed.length) > FEW_CARDS);
  return (
    <View role="list" aria-label="Bookings" style={styles.viewport}>
      <ZoomLayer width={WEEK_WIDTH} height={filledHeight} {...camera}>
        {rows.flatMap((row) =>
          (region ? cardsWithin(row, region) : row.placed).map((card) => (
            <BookingCard
              key={card.row.id}
              booking={card.row}
              left={card.left}
              top={row.top + cardTop(card)}
              width={card.width}
              experienceName={experiences.find(({ id }) => id === card.row.experience_id)?.name}
              timeFormat={timeFormat}
            />
          )),
        )}
      </ZoomLayer>
    </View>
  );
});

const styles = StyleSheet.create({
  viewport: { position: 'absolute', left: LEFT, top: TOP, right: 0, bottom: 0, overflow: 'hidden' },
});
