/*
 * Checks a row from the backend and returns it as a setting entry, or throws. Scope, key and stamp
 * are checked for each row, but the value only in the shared scope, where the key decides what
 * shape it must have. The checks only judge: the entry keeps its value as it came, with any fields
 * that the schemas do not name.
 */
import { z } from 'zod';
import { normalizeReceiptDesign } from '../../model/receipt/receiptDesign';
import { MAX_STYLE_NAME_LENGTH } from '../../model/receipt/receiptStyle';
import { isReceiptLogo } from '../settings/receiptBranding';
import { type ReceiptSettingEntry, SHARED } from '../settings/receiptSettings';

const entrySchema = z.object({
  scope: z.string(),
  key: z.string(),
  value: z.unknown(),
  stamp: z.string().regex(/^[\dT:.Z-]+:[0-9a-f]{32}$/),
});

const styleSchema = z.object({
  id: z.string(),
  name: z.string().max(MAX_STYLE_NAME_LENGTH),
  version: z.int(),
  createdAt: z.string().refine((text) => !Number.isNaN(Date.parse(text))),
  design: z.unknown().optional(),
});
const styleIdSchema = z.string().regex(/^[0-9a-f]{32}$/);
const logoSchema = z.object({ logo: z.string().refine(isReceiptLogo).nullable() });

function checkSharedValue(key: string, value: unknown): void {
  if (key.startsWith('style:')) {
    // The data is undefined when parsing fails, so one condition covers both a bad shape and an id
    // that differs from the key's.
    const style = styleSchema.safeParse(value).data;
    if (!style || !key.endsWith(`:${style.id}`)) throw new Error('Invalid receipt style.');
    // Called for its error alone; the normalized design is dropped.
    normalizeReceiptDesign(style.design);
  } else if (key.startsWith('active:')) {
    if (!styleIdSchema.safeParse(value).success) throw new Error('Invalid active receipt style.');
  } else if (key === 'logo') {
    if (!logoSchema.safeParse(value).success) throw new Error('Invalid receipt logo.');
  } else {
    throw new Error('Unknown receipt setting.');
  }
}

/** A row from the backend. One that could not be printed with is refused before it is stored. */
export function readSettingEntry(row: unknown): ReceiptSettingEntry {
  const entry = entrySchema.safeParse(row).data;
  if (!entry) throw new Error('Invalid receipt settings version.');
  // Null marks a deletion and has no shape to check.
  if (entry.scope === SHARED && entry.value !== null) checkSharedValue(entry.key, entry.value);
  return entry;
}
