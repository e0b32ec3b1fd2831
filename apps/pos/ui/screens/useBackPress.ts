import { useEffect } from 'react';
import { onBackPress } from '@/platform/backButton';
import { useStableCallback } from '../useStableCallback';
import { useScreenVisible } from './screenVisibility';

/** Takes the back button while enabled and on the screen shown. Whoever was enabled last gets the press. */
export function useBackPress(onBack: () => void, enabled = true): void {
  const listening = useScreenVisible() && enabled;
  const handle = useStableCallback(() => {
    onBack();
    return true;
  });
  useEffect(() => (listening ? onBackPress(handle) : undefined), [listening, handle]);
}
