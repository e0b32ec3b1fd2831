/*
 * Places its children in a modal panel pinned to the right edge of the screen. The toasts and a
 * second drawer are drawn in the same modal after the panel, so they appear on top of it.
 */
import type { ReactNode } from 'react';
import { useWindowDimensions } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { SessionToastStack } from '@/ui/notices/SessionToastStack';

const MARGIN = 8;
const WIDTH = 512;

interface DetailsFrameProps {
  children: ReactNode;
  /** Another drawer, opened from this one. */
  above?: ReactNode;
  onClose(): void;
}

/** The panel at the right edge that holds a transaction's or a customer's details. */
export function DetailsFrame({ children, above, onClose }: DetailsFrameProps) {
  const { width } = useWindowDimensions();
  const { top, bottom } = useSafeAreaInsets();
  // Keeps 8 points free on each side, or the safe area inset if larger at top and bottom. A 1024
  // point window gives a width of 512, a 400 point one 384.
  const frame = {
    position: 'absolute',
    right: MARGIN,
    top: Math.max(MARGIN, top),
    bottom: Math.max(MARGIN, bottom),
    width: Math.min(WIDTH, width - 2 * MARGIN),
  } as const;
  return (
    <PosModal visible onClose={onClose}>
      <PosModalPanel style={frame}>{children}</PosModalPanel>
      <SessionToastStack />
      {above}
    </PosModal>
  );
}
