import { useContext } from 'react';
import { View } from 'react-native';
import { canBlurScreen } from '@/platform/blur';
import { OverlayBlurTargetContext } from '../glass/blurTargets';
import { PosBlurView } from '../glass/PosBlurView';
import { layout } from '../layout';
import { useTheme } from '../theme/useTheme';
import { usePosModalAppearance } from './posModalAppearance';

/** Blurs and dims everything beneath its parent. */
export function PosModalBackdrop() {
  const { mode } = useTheme();
  const { backdropColor } = usePosModalAppearance();
  const target = useContext(OverlayBlurTargetContext);
  return (
    <>
      {canBlurScreen && target && <PosBlurView intensity={60} tint={mode} style={layout.decoration} />}
      <View style={[layout.decoration, { backgroundColor: backdropColor }]} />
    </>
  );
}
