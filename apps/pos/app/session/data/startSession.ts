import { subscribePosConnection } from '@/app/backend/posConnection';
import type { Unsubscribe } from '@/lib/listeners';
import { storeEffect } from '@/lib/storeEffect';
import { keepLastingNotices } from '@/ui/notices/lastingNotices';
import { selectedLocationId } from '../model/authState';
import { leaveFloorWhenSwitchedOff } from './handOffs';
import { followOwnerPin } from './ownerPin';
import { followLocation } from './registerAssignment';
import { restoreSession } from './restoreSession';
import { session } from './sessionStore';
import { followSettings } from './settingsRefresh';
import { signOwnerInWhenIdle } from './staffActions';
import { lockWhenAway } from './staffLock';

/** A location's notices stay with it: the next one's staff can do nothing about them. */
const followNotices = () =>
  storeEffect(
    session,
    (state) => [selectedLocationId(state)],
    (state) => {
      const locationId = selectedLocationId(state);
      return locationId ? keepLastingNotices(locationId) : undefined;
    },
  );

/** Everything that the session does by itself, for the life of the app. */
export function startSession(): Unsubscribe {
  const running = [
    // Listening keeps the connection probed in every state, signed out too.
    subscribePosConnection(() => {}),
    followNotices(),
    followLocation(),
    followOwnerPin(),
    followSettings(),
    signOwnerInWhenIdle(),
    lockWhenAway(),
    leaveFloorWhenSwitchedOff(),
    restoreSession(),
  ];
  return () => {
    for (const stop of running) stop();
  };
}
