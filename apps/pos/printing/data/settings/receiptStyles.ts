/*
 * Reads, saves, activates and deletes the styles of a location's printed documents, one kind at a
 * time. The work runs in inStyleTransaction, which first moves older styles over, and reaches the
 * stored styles through a styleShelf. A style is in use in one of two ways: as a printer's own
 * choice, or as the shelf's active id when no printer is given. Loading can write too, since it
 * may set off the move and calls ensurePrinterReceiptStyles. Changes go through changeStyles,
 * which announces them once the transaction is done.
 */
import type { SqlSession } from '@/platform/database';
import type { DocumentKind } from '../../model/documents/printDocument';
import { type PrinterProfile, printerProfileIdentity } from '../../model/printers/printerProfile';
import { normalizeReceiptDesign, type ReceiptDesign } from '../../model/receipt/receiptDesign';
import { MAX_STYLE_NAME_LENGTH, type ReceiptStyle } from '../../model/receipt/receiptStyle';
import { choosePrinterStyle, ensurePrinterReceiptStyles } from './printerStyles';
import { receiptSettingsChanged } from './receiptSettings';
import { inStyleTransaction } from './styleMigration';
import { styleShelf } from './styleShelf';

/** The design that a printer prints this kind with, or without one the location's. Null is the built-in look. */
export function loadReceiptDesign(restaurantId: string, kind: DocumentKind, profile?: PrinterProfile) {
  return inStyleTransaction(restaurantId, async (transaction) => {
    const shelf = styleShelf(transaction, restaurantId, kind);
    const saved =
      profile &&
      (await ensurePrinterReceiptStyles(transaction, restaurantId, printerProfileIdentity(profile), profile));
    // A printer with nothing saved falls back on the style ids that its profile carries. With a
    // profile, the location's active style is not consulted here, even if the printer's id is
    // missing or leads nowhere.
    const style = await shelf.find(
      profile ? (saved ?? profile.receiptStyleIds)?.[kind] : await shelf.activeId(),
    );
    return style && normalizeReceiptDesign(style.design);
  });
}

/** The kind's styles, the newest first, and the one that the printer (or, without one, the location) uses. */
export function loadReceiptStyles(restaurantId: string, kind: DocumentKind, printerId?: string) {
  return inStyleTransaction(restaurantId, async (transaction) => {
    const shelf = styleShelf(transaction, restaurantId, kind);
    const chosenId = printerId
      ? (await ensurePrinterReceiptStyles(transaction, restaurantId, printerId))?.[kind]
      : await shelf.activeId();
    // The sort key is the creation time followed by the id, so styles made at the same moment
    // still have a fixed order.
    const styles: ReceiptStyle[] = (await shelf.all())
      .map((style) => ({ ...style, design: normalizeReceiptDesign(style.design) }))
      .sort((a, b) => (a.createdAt + a.id < b.createdAt + b.id ? 1 : -1));
    // A chosen id whose style is gone gives null, so activeId names an entry of styles or nothing.
    return { activeId: styles.find(({ id }) => id === chosenId)?.id ?? null, styles };
  });
}

/** The same for both kinds. */
export async function loadPrinterStyles(restaurantId: string, printerId: string) {
  const [kitchen, receipt] = await Promise.all([
    loadReceiptStyles(restaurantId, 'kitchen', printerId),
    loadReceiptStyles(restaurantId, 'receipt', printerId),
  ]);
  return { kitchen, receipt };
}

export type PrinterStyles = Awaited<ReturnType<typeof loadPrinterStyles>>;

async function changeStyles<Result>(
  restaurantId: string,
  change: (transaction: SqlSession) => Promise<Result>,
) {
  // If the change throws, the next line is not reached and nothing is announced.
  const result = await inStyleTransaction(restaurantId, change);
  receiptSettingsChanged(restaurantId);
  return result;
}

/**
 * The style must already be on the shelf: both callers pass an id that they have just added or
 * found.
 */
function putToUse(
  transaction: SqlSession,
  restaurantId: string,
  kind: DocumentKind,
  id: string,
  printerId?: string,
) {
  return printerId
    ? choosePrinterStyle(transaction, restaurantId, printerId, kind, id)
    : styleShelf(transaction, restaurantId, kind).activate(id);
}

/** Saves a new style and puts it to use, on the given printer or as the location's. */
export async function saveReceiptDesign(
  restaurantId: string,
  kind: DocumentKind,
  design: ReceiptDesign,
  name: string,
  printerId?: string,
): Promise<ReceiptStyle> {
  // A name of spaces alone becomes empty here, and the shelf then names the style after its
  // version.
  const given = { design: normalizeReceiptDesign(design), name: name.trim(), source: 'saved' as const };
  // readSettingEntry holds styles from the backend to the same limit, so a longer name would be
  // refused there.
  if (given.name.length > MAX_STYLE_NAME_LENGTH)
    throw new Error('Use 60 characters or fewer for the style name.');
  return changeStyles(restaurantId, async (transaction) => {
    const style = await styleShelf(transaction, restaurantId, kind).add(given);
    await putToUse(transaction, restaurantId, kind, style.id, printerId);
    return style;
  });
}

export function activateReceiptStyle(
  restaurantId: string,
  kind: DocumentKind,
  styleId: string,
  printerId?: string,
) {
  return changeStyles(restaurantId, async (transaction) => {
    const style = await styleShelf(transaction, restaurantId, kind).find(styleId);
    if (!style) throw new Error('Saved style could not be found.');
    await putToUse(transaction, restaurantId, kind, styleId, printerId);
  });
}

/** A printer that used it gets a new original style when it is next listed or prints. */
export function deleteReceiptStyle(restaurantId: string, kind: DocumentKind, styleId: string) {
  return changeStyles(restaurantId, (transaction) =>
    styleShelf(transaction, restaurantId, kind).remove(styleId),
  );
}
