import { useContext, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { LiftContext } from '@/platform/liftContext';
import { usePosOffline } from '../usePosOffline';
import { useShortWindow } from '../useShortWindow';
import { isPersistent, type Notice } from './notice';
import { isPassiveConnectionNotice } from './passiveNotice';
import { messageKeyOf, Toast } from './Toast';

export interface PosToastStackProps {
  notices: readonly Notice[];
  topOffset?: number;
  /** The screen has its title at the top centre, so notices that stay or would cover it move to the side. */
  sparesTitle?: boolean;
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
  return notices.filter((notice) => !notice.isUnseen && hiddenKeys.get(notice.id) !== messageKeyOf(notice));
}

export function PosToastStack({ notices, topOffset = 20, sparesTitle = false }: PosToastStackProps) {
  const shown = useShownNotices(notices);
  const lift = useContext(LiftContext);
  const isShort = useShortWindow();
  if (shown.length === 0) return null;
  const isAside = sparesTitle && (isShort || shown.some(isPersistent));
  return (
    <View aria-live="polite" style={[styles.column, { top: topOffset + lift }, isAside && styles.aside]}>
      {shown.map((notice) => {
        const ofItsKind = shown.filter(({ lasting, kind }) => lasting && kind === notice.kind);
        // Together, those of a busy hour would cover the bill and the ways to pay it.
        if (notice.lasting && notice !== ofItsKind.at(-1)) return null;
        return <Toast key={notice.id} notice={notice} waiting={notice.lasting ? ofItsKind.length - 1 : 0} />;
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  column: {
    position: 'absolute',
    left: 0,
    right: 0,
    alignItems: 'center',
    gap: 8,
    zIndex: 2147483647,
    pointerEvents: 'box-none',
  },
  aside: { left: '63%', right: 16 },
});
