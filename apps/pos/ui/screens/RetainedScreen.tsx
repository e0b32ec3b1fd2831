import { memo, type ReactNode, startTransition, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { createStore, patchStore } from '@/lib/store';
import { concealedLayerProps } from '@/platform/concealed';
import { ScreenFlagsContext } from './screenEffects';
import {
  ScreenRefreshActiveContext,
  ScreenVisibleContext,
  useScreenRefreshActive,
  useScreenVisible,
} from './screenVisibility';

interface RetainedScreenProps {
  active: boolean;
  children: ReactNode;
}

/** Counts the times the screen has come into view. */
function useShowings(visible: boolean): number {
  const [seen, setSeen] = useState({ visible, showings: visible ? 1 : 0 });
  if (seen.visible === visible) return seen.showings;
  const showings = seen.showings + (visible ? 1 : 0);
  setSeen({ visible, showings });
  return showings;
}

function RetentionLayer({ active, children }: RetainedScreenProps) {
  const visible = useScreenVisible() && active;
  const mayRefresh = useScreenRefreshActive() && visible;
  const showing = useShowings(visible);
  const [committedShowing, setCommittedShowing] = useState(0);
  const refreshActive = mayRefresh && committedShowing === showing;
  const [flags] = useState(() => createStore({ visible, refreshActive }));

  useEffect(() => patchStore(flags, { visible, refreshActive }), [flags, visible, refreshActive]);
  useEffect(() => {
    if (!mayRefresh) return;
    // An update that is asked for as a frame begins is drawn after it, so the switch paints first.
    const frame = requestAnimationFrame(() => startTransition(() => setCommittedShowing(showing)));
    return () => cancelAnimationFrame(frame);
  }, [mayRefresh, showing]);

  if (showing === 0) return null;
  return (
    <View
      collapsable={false}
      {...concealedLayerProps(!visible, [StyleSheet.absoluteFill, { zIndex: visible ? 1 : 0 }])}
    >
      <ScreenVisibleContext value={visible}>
        <ScreenRefreshActiveContext value={refreshActive}>
          <ScreenFlagsContext value={flags}>{children}</ScreenFlagsContext>
        </ScreenRefreshActiveContext>
      </ScreenVisibleContext>
    </View>
  );
}

/** Mounts its content when first active, then keeps it hidden and frozen while another screen is shown. */
export const RetainedScreen = memo(RetentionLayer, (before, after) => !before.active && !after.active);
