import { useState } from 'react';
import { useAnimatedReaction } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import type { ReservationCursor } from '../../model/reservationCursor';

/** Follows the cursor during a scrub too, and redraws the caller only when that field changes. */
export function useCursorField(cursor: ReservationCursor, field: 'date' | 'time'): string {
  const [value, setValue] = useState(() => cursor.get()[field]);
  useAnimatedReaction(
    () => cursor.get()[field],
    (next, previous) => {
      if (next !== previous) scheduleOnRN(setValue, next);
    },
  );
  return value;
}
