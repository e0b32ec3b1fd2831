export type Digit = '0' | '1' | '2' | '3' | '4' | '5' | '6' | '7' | '8' | '9';

export type AmountKey = Digit | 'decimal' | 'delete';

/** A digit, a capital letter, or one of the named keys. */
export type PostcodeKey = 'space' | 'delete' | 'search' | (string & {});

export type KeypadKey = AmountKey | PostcodeKey;

export const KEY_WIDTH = 137;
export const KEY_HEIGHT = 63;
export const KEY_GAP = 8;
