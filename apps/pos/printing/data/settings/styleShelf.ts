/*
 * Stores one kind of a location's styles as shared settings: a row for each style under
 * style:kind:id, and one under active:kind for the id in use. Writes go through one local helper,
 * so they all carry the same scope and backdated flag. The shelf keeps nothing in memory; its
 * reads go to the rows through the given transaction.
 */
import type { SqlSession } from '@/platform/database';
import type { DocumentKind } from '../../model/documents/printDocument';
import type { ReceiptStyle } from '../../model/receipt/receiptStyle';
import { timestamp } from '../database/printDatabase';
import { readSharedSetting, SHARED, settingId, writeReceiptSetting } from './receiptSettings';

/** A location's styles of one kind, as the shared settings hold them, within one transaction. */
export function styleShelf(
  transaction: SqlSession,
  restaurantId: string,
  kind: DocumentKind,
  backdated = false,
) {
  const styleKey = (id: string) => `style:${kind}:${id}`;
  const activeKey = `active:${kind}`;
  const write = (key: string, value: unknown) =>
    writeReceiptSetting(transaction, restaurantId, SHARED, key, value, backdated);

  async function all(): Promise<ReceiptStyle[]> {
    const rows = await transaction.all<{ value: string }>(
      `SELECT value FROM receipt_settings_local
       WHERE restaurant_id = ? AND scope = ? AND key GLOB ? AND value IS NOT NULL`,
      [restaurantId, SHARED, styleKey('*')],
    );
    return rows.map((row) => JSON.parse(row.value));
  }

  async function find(id: string | null | undefined): Promise<ReceiptStyle | null> {
    const style = id ? await readSharedSetting<ReceiptStyle>(transaction, restaurantId, styleKey(id)) : null;
    // A stored value without a design counts as no style.
    return style?.design ? style : null;
  }

  async function activeId(): Promise<string | null> {
    return (await readSharedSetting<string>(transaction, restaurantId, activeKey)) ?? null;
  }

  /** Unless they are given, the style gets the next version, a name after it and the current time. */
  async function add(given: Pick<ReceiptStyle, 'design'> & Partial<ReceiptStyle>): Promise<ReceiptStyle> {
    // Versions 1 and 3 give 4, and an empty shelf gives 1. Deleted styles do not count, so the
    // number of a deleted newest style is given out again.
    const version = given.version ?? 1 + Math.max(0, ...(await all()).map((style) => style.version));
    const style: ReceiptStyle = {
      id: await settingId(transaction),
      version,
      name: given.name || `Style ${version}`,
      createdAt: given.createdAt ?? timestamp(),
      design: given.design,
      source: given.source,
    };
    await write(styleKey(style.id), style);
    return style;
  }

  async function remove(id: string): Promise<void> {
    // Writes null rather than dropping the row, so that the deletion can be synced like any other
    // value.
    await write(styleKey(id), null);
    // Otherwise the active id would go on naming a deleted style.
    if ((await activeId()) === id) await write(activeKey, null);
  }

  return { all, find, activeId, add, remove, activate: (id: string) => write(activeKey, id) };
}
