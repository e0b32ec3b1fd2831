export const MAX_POSTCODE_ENTRY = 12;

export interface Cursor {
  start: number;
  end: number;
}

export interface PostcodeEntry {
  text: string;
  cursor: Cursor;
}

export const cursorAt = (position: number): Cursor => ({ start: position, end: position });

/** The entry after a letter, a digit, "space" or "delete" on the keypad. Null when there is no room for it. */
export function withPostcodeKey({ text, cursor }: PostcodeEntry, key: string): PostcodeEntry | null {
  const end = Math.min(cursor.end, text.length);
  const selectedFrom = Math.min(cursor.start, end);
  const start = key === 'delete' && selectedFrom === end ? Math.max(0, end - 1) : selectedFrom;
  const inserted = { delete: '', space: ' ' }[key] ?? key;
  const edited = text.slice(0, start) + inserted + text.slice(end);
  if (edited.length > MAX_POSTCODE_ENTRY) return null;
  return { text: edited.toUpperCase(), cursor: cursorAt(start + inserted.length) };
}
