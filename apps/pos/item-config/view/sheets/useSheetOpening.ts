import { useState } from 'react';
import { useStableCallback } from '@/ui/useStableCallback';

/** A sheet opens afresh, under a new key, whenever `visible` turns true, and stays until it has slid away. */
export function useSheetOpening(visible: boolean, onClose: () => void) {
  const [opening, setOpening] = useState({ visible, key: 0, shown: visible });
  if (visible !== opening.visible) {
    setOpening(visible ? { visible, key: opening.key + 1, shown: true } : { ...opening, visible });
  }
  const onGone = useStableCallback(() => {
    setOpening((current) => ({ ...current, shown: false }));
    onClose();
  });
  return { key: opening.key, shown: opening.shown, onGone };
}
