import { useContext, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { LiftContext } from '@/platform/liftContext';
import { usePosOffline } from '../usePosOffline';
import type { Notice } from './notice';
import { isPassiveConnectionNotice } from './passiveNotice';
import { messageKeyOf, type NoticeDock, Toast } from './Toast';

interface PosToastStackProps {
  notices: readonly Notice[];
  topOffset?: number;
  /** Where a lasting notice goes once it can have been read; without it, it stays at the top. */
  dock?: NoticeDock;
}

/** Leaves out passive notices. One that was hidden is stale, so it stays hidden when the connection returns. */
function useShownNotices(notices: readonly Notice[]): Notice[] {
  const offline = usePosOffline();
  const [hiddenKeys] = useState(() => new Map<number, string>());
  for (const id of hiddenKeys.keys()) {
    if (!notices.some((notice) => notice.id === id)) hiddenKeys.delete(id);
  }
  for (const notice of notices) {
    if (isPassiveConnectionNotice(notice, offline)) hiddenKeys.set(notice.id, messageKeyOf(notice));
  }
  return notices.filter((notice) => hiddenKeys.get(notice.id) !== messageKeyOf(notice));
}

export function PosToastStack({ notices, topOffset = 20, dock }: PosToastStackProps) {
  const shown = useShownNotices(notices);
  const lift = useContext(LiftContext);
  if (shown.length === 0) return null;
  const newest = shown.findLast(({ lasting }) => lasting);
  return (
    <View aria-live="polite" style={[styles.column, { top: topOffset + lift }]}>
      {shown
        // Together, the lasting ones of a busy hour would cover the screen. The next comes up as this one goes.
        .filter((notice) => !notice.lasting || notice === newest)
        .map((notice) => (
          <Toast key={notice.id} notice={notice} dock={dock} />
        ))}
    </View>
  );
}

const styles = StyleSheet.create({
  column: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    alignItems: 'center',
    gap: 8,
    zIndex: 2147483647,
    pointerEvents: 'box-none',
  },
});
