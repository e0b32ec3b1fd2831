export type PrepStatus = 'pending' | 'working' | 'ready';

export const prepStatusLabels: Record<PrepStatus, string> = {
  pending: 'Not ready',
  working: 'Working',
  ready: 'Ready',
};

/** The status that a tap on an item sets. */
export function nextPrepStatus(status: PrepStatus): PrepStatus {
  if (status === 'pending') return 'working';
  return status === 'working' ? 'ready' : 'pending';
}

/** One status change. `revision` is the order's kitchen revision that the change expects. */
export type KitchenAction = { orderId: string; revision: number } & (
  | { action: 'accept' | 'complete' | 'reopen' }
  | { action: 'item_status'; itemId: string; itemStatus: PrepStatus }
);
