import { singleFlight } from '@/lib/singleFlight';
import { createStore, patchStore, type ReadableStore } from '@/lib/store';
import { keyValue } from '@/platform/keyValue';

const STORAGE_KEY = 'korvel.transactions.today-only.v1';

export interface TransactionPreferenceState {
  /** The lists show the current day alone. */
  enabled: boolean;
  /** The stored value has been read. */
  ready: boolean;
  saving: boolean;
  /** The last read failed. */
  error: boolean;
}

const preference = createStore({ enabled: false, ready: false, saving: false, error: false });

export const transactionPreference: ReadableStore<TransactionPreferenceState> = preference;

/** Never fails: the outcome is in the store. */
export const loadTransactionPreference = singleFlight(async () => {
  patchStore(preference, { error: false });
  try {
    patchStore(preference, { enabled: (await keyValue.getItem(STORAGE_KEY)) === 'true', ready: true });
  } catch {
    patchStore(preference, { error: true });
  }
});

/** Dropped before the first read and during another save. */
export async function saveTransactionPreference(enabled: boolean): Promise<void> {
  const { ready, saving } = preference.get();
  if (saving || !ready) return;
  patchStore(preference, { saving: true });
  try {
    await keyValue.setItem(STORAGE_KEY, String(enabled));
    patchStore(preference, { enabled });
  } finally {
    patchStore(preference, { saving: false });
  }
}
