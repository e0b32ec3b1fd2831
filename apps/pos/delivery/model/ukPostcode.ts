const OUTWARD = '[A-PR-UWYZ][A-HK-Y]?\\d[A-Z\\d]?';
const INWARD = '\\d[ABD-HJLNP-UW-Z]{2}';

const COMPACT_POSTCODE = new RegExp(`^(?:GIR0AA|${OUTWARD}${INWARD})$`);
const POSTCODE_IN_TEXT = new RegExp(`\\b(?:GIR\\s?0AA|${OUTWARD}\\s?${INWARD})\\b`, 'i');

/** The canonical form ("SW1A 1AA"), or null when the text is no postcode. */
export function normalizeUkPostcode(text: string): string | null {
  const compact = text.replace(/\s/g, '').toUpperCase();
  return COMPACT_POSTCODE.test(compact) ? `${compact.slice(0, -3)} ${compact.slice(-3)}` : null;
}

/** The first postcode of a free-text address, or the empty text. */
export function postcodeFromAddress(address: string): string {
  return normalizeUkPostcode(POSTCODE_IN_TEXT.exec(address)?.[0] ?? '') ?? '';
}
