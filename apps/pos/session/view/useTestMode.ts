import { useEffect, useState } from 'react';
import { followTestMode } from '@/backend/testModeStore';

/** Whether the location is in test mode on this device; false until that is known. */
export function useTestMode(restaurantId: string): boolean {
  const [enabled, setEnabled] = useState(false);
  useEffect(() => followTestMode(restaurantId, setEnabled), [restaurantId]);
  return enabled;
}
