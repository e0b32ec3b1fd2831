import { createContext } from 'react';
import type { BlurTargetRef } from '@/platform/blur';

/** The background layer. Glass blurs only this, so a blurred panel never samples another one. */
export const GlassBlurTargetContext = createContext<BlurTargetRef | null>(null);

/** The background together with the screen on it. */
export const FullscreenBlurTargetContext = createContext<BlurTargetRef | null>(null);

/** What an overlay above the current screen blurs. */
export const OverlayBlurTargetContext = createContext<BlurTargetRef | null>(null);
