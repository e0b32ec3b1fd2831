import { type ReactNode, useContext, useState } from 'react';
import { View } from 'react-native';
import { isSlip } from '../buttons/slip';
import { containTouches } from '../containTouches';
import { FullscreenBlurTargetContext, OverlayBlurTargetContext } from '../glass/blurTargets';
import { PosLightningOverlay } from '../glass/PosLightningOverlay';
import { layout } from '../layout';
import { useStableCallback } from '../useStableCallback';
import { KeyboardDismissModal } from './keyboardDismiss';
import { createOutsideTap, type Panel, type Point } from './outsideTap';
import { PosModalBackdrop } from './PosModalBackdrop';
import { ModalPanelsContext } from './PosModalPanel';

interface PosModalProps {
  visible: boolean;
  /** The back button, or a tap outside every panel. The modal never hides itself. */
  onClose(): void;
  /** The caller draws its own backdrop and decides what an outside tap does. */
  custom?: boolean;
  children: ReactNode;
}

/**
 * A window over everything, shown only while its screen is. Android unmounts the content meanwhile, so whatever
 * staff have entered belongs to the component that renders the modal, not to one inside it.
 */
export function PosModal({ visible, onClose, custom = false, children }: PosModalProps) {
  const screen = useContext(FullscreenBlurTargetContext);
  const onOutsideTap = useStableCallback((nativeEvent: Point) => {
    if (visible && !custom && !isSlip({ nativeEvent }, onClose)) onClose();
  });
  const [panels] = useState(() => new Set<Panel>());
  const [touches] = useState(() => {
    const tap = createOutsideTap(panels, onOutsideTap);
    // Contained, because React bubbles touches from a nested modal to the one that holds it.
    return containTouches({
      onStart: ({ nativeEvent }) => tap.start(nativeEvent),
      onMove: ({ nativeEvent }) => tap.move(nativeEvent),
      onEnd: ({ nativeEvent }) => void tap.end(nativeEvent),
      onCancel: tap.cancel,
    });
  });

  return (
    <OverlayBlurTargetContext value={screen}>
      <KeyboardDismissModal
        visible={visible}
        onRequestClose={() => onClose()}
        backdrop={!custom && <PosModalBackdrop />}
      >
        <View {...touches} style={[layout.fill, layout.centered]}>
          <ModalPanelsContext value={panels}>{children}</ModalPanelsContext>
        </View>
        <PosLightningOverlay />
      </KeyboardDismissModal>
    </OverlayBlurTargetContext>
  );
}
