import { subscribePosConnection } from '@/backend/posConnection';
import { joined, type Unsubscribe } from '@/lib/listeners';
import { followOwnerPin } from './ownerPin';
import { followLocation } from './registerAssignment';
import { restoreSession } from './restoreSession';
import { followSettings } from './settingsRefresh';
import { signOwnerInWhenIdle } from './staffActions';
import { lockWhenAway } from './staffLock';

/** Everything that the session does by itself, for the life of the app. */
export function startSession(): Unsubscribe {
  return joined([
    // Listening keeps the connection probed in every state, signed out too.
    subscribePosConnection(() => {}),
    followLocation(),
    followOwnerPin(),
    followSettings(),
    signOwnerInWhenIdle(),
    lockWhenAway(),
    restoreSession(),
  ]);
}
