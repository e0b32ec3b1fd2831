/*
 * Redraws the component when the shared POS connection goes offline or returns.
 */
import { useSyncExternalStore } from 'react';
import { isPosOffline, subscribePosConnection } from '@/backend/posConnection';

export function usePosOffline(): boolean {
  return useSyncExternalStore(subscribePosConnection, isPosOffline);
}
