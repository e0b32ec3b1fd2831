import { onBackPress } from '@/platform/backButton';
import { useStableCallback } from '../useStableCallback';
import { useVisibleEffect } from './screenEffects';

/** Takes the back button while enabled and on the screen shown. Whoever was enabled last gets the press. */
export function useBackPress(onBack: () => void, enabled = true): void {
  const handle = useStableCallback(() => {
    onBack();
    return true;
  });
  useVisibleEffect(() => (enabled ? onBackPress(handle) : undefined), [enabled, handle]);
}
