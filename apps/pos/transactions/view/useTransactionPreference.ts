import { useEffect } from 'react';
import { useStore } from '@/lib/useStore';
import { loadTransactionPreference, transactionPreference } from '../data/transactionPreference';

/** The today-only switch. The first screen to ask reads it; a failed read waits for an explicit retry. */
export function useTransactionPreference() {
  useEffect(() => {
    const { ready, error } = transactionPreference.get();
    if (!ready && !error) void loadTransactionPreference();
  }, []);
  return useStore(transactionPreference);
}
