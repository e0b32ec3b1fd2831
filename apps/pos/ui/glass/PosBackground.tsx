/*
 * Stacks two blur targets behind and around the app's content, and offers each through a context.
 * The back layer holds only the background and its light; the front one holds the content too. The
 * light is drawn in both, so that a blur of either picks it up.
 */
import { type ReactNode, useRef } from 'react';
import { View } from 'react-native';
import { layout } from '../layout';
import { useTheme } from '../theme/useTheme';
import { BlurTarget } from './BlurTarget';
import { FullscreenBlurTargetContext, GlassBlurTargetContext } from './blurTargets';
import { PosLightningOverlay } from './PosLightningOverlay';

export function PosBackground({ children }: { children: ReactNode }) {
  // Offered to everything in the content layer, so a blur there can sample what lies behind it and
  // not the layer it is part of.
  const backgroundLayer = useRef<View>(null);
  // Holds the children together with their backdrop, for blurs that need the screen's content as
  // well.
  const contentLayer = useRef<View>(null);
  // A blur samples a target's children, not the target's own fill, so each holds a painted view.
  const painted = [layout.decoration, { backgroundColor: useTheme().colors.background }];
  return (
    <View style={layout.fill}>
      <BlurTarget targetRef={backgroundLayer} style={painted}>
        <View style={painted}>
          <PosLightningOverlay />
        </View>
      </BlurTarget>
      <GlassBlurTargetContext value={backgroundLayer}>
        <BlurTarget targetRef={contentLayer} style={layout.fill}>
          <View style={painted} />
          <FullscreenBlurTargetContext value={contentLayer}>{children}</FullscreenBlurTargetContext>
          <PosLightningOverlay />
        </BlurTarget>
      </GlassBlurTargetContext>
    </View>
  );
}
