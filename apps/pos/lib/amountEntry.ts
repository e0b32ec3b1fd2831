const MAX_WHOLE_DIGITS = 7;
const FRACTION_DIGITS = 2;

/** A number with two decimals as it is being typed on the keypad. */
export type AmountEntry = {
  whole: string;
  fraction: string;
  focus: 'whole' | 'fraction';
  /** The fraction is still as it was loaded, so the first digit typed into it replaces it. */
  fractionUntouched: boolean;
};

export const EMPTY_AMOUNT: AmountEntry = {
  whole: '0',
  fraction: '',
  focus: 'whole',
  fractionUntouched: false,
};

export function loadEntry(hundredths: number): AmountEntry {
  return {
    whole: String(Math.floor(hundredths / 100)),
    fraction: String(hundredths % 100).padStart(FRACTION_DIGITS, '0'),
    focus: 'whole',
    fractionUntouched: true,
  };
}

export const shownFraction = (entry: AmountEntry): string => entry.fraction.padEnd(FRACTION_DIGITS, '0');

export const entryValue = (entry: AmountEntry): number =>
  Number(entry.whole) * 100 + Number(shownFraction(entry));

function typeWhole(whole: string, key: string, maxDigits: number): string {
  if (key === 'delete') return whole.slice(0, -1) || '0';
  return whole === '0' ? key : (whole + key).slice(0, Math.max(whole.length, maxDigits));
}

function typeFraction({ fraction, fractionUntouched }: AmountEntry, key: string): string {
  if (key === 'delete') return fraction.slice(0, -1);
  return fractionUntouched ? key : (fraction + key).slice(0, FRACTION_DIGITS);
}

/** The key is a digit, "decimal" or "delete". */
export function typeKey(entry: AmountEntry, key: string, maxWholeDigits = MAX_WHOLE_DIGITS): AmountEntry {
  if (key === 'decimal') return { ...entry, focus: 'fraction' };
  if (entry.focus === 'whole') return { ...entry, whole: typeWhole(entry.whole, key, maxWholeDigits) };
  if (key === 'delete' && entry.fraction === '') return { ...entry, focus: 'whole' };
  return { ...entry, fraction: typeFraction(entry, key), fractionUntouched: false };
}
