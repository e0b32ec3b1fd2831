import { createContext, useContext, useLayoutEffect, useRef } from 'react';
import { View, type ViewProps } from 'react-native';
import { keepFormInSight } from '@/platform/liftContext';
import { containTouches } from '../containTouches';
import type { Panel } from './outsideTap';
import { usePosModalAppearance } from './posModalAppearance';

/** The panels of the nearest modal: a tap outside all of them closes it. */
export const ModalPanelsContext = createContext<Set<Panel> | null>(null);

function usePanelIn(panels: Set<Panel> | null) {
  const view = useRef<View>(null);
  useLayoutEffect(() => {
    const panel = view.current;
    if (!panel || !panels) return;
    panels.add(panel);
    return () => void panels.delete(panel);
  }, [panels]);
  return view;
}

/** The card inside a `PosModal`. The caller sizes and pads it; its look is the same everywhere. */
export function PosModalPanel({ style, onTouchStart, onTouchEnd, ...props }: ViewProps) {
  const { backdropColor: _, ...look } = usePosModalAppearance();
  const view = usePanelIn(useContext(ModalPanelsContext));
  return (
    <View
      onFocus={keepFormInSight}
      {...props}
      {...containTouches({ onStart: onTouchStart, onEnd: onTouchEnd })}
      ref={view}
      collapsable={false}
      style={[style, look, { overflow: 'hidden' }]}
    />
  );
}
