/*
 * Keeps one typed amount as keypad state and hands it out in minor units; key presses, a reset and
 * a preset amount all replace that same entry.
 */
import { useState } from 'react';
import { EMPTY_AMOUNT, entryValue, loadEntry, typeKey } from '@/lib/amountEntry';
import type { AmountKey } from '@/ui/keypads/keypadKey';

const MAX_WHOLE_DIGITS = 8;

export function useAmountEntry() {
  const [entry, setEntry] = useState(EMPTY_AMOUNT);
  return {
    amountMinor: entryValue(entry),
    pressKey: (key: AmountKey) => setEntry((typed) => typeKey(typed, key, MAX_WHOLE_DIGITS)),
    reset: () => setEntry(EMPTY_AMOUNT),
    /** As though it had been typed to its last digit. */
    setAmountMinor(amountMinor: number) {
      // A negative, fractional or unsafe number leaves the entry as it was.
      if (!Number.isSafeInteger(amountMinor) || amountMinor < 0) return;
      setEntry({ ...loadEntry(amountMinor), focus: 'fraction', fractionUntouched: false });
    },
  };
}
