import type { SqlSession } from '@/platform/database';
import type { PrintDocument } from '../../model/documents/printDocument';
import type { PrintJob } from '../../model/jobs/printJob';
import {
  assertPrinterProfile,
  type PrinterProfile,
  printerProfileIdentity,
} from '../../model/printers/printerProfile';
import { inPrintTransaction, timestamp } from '../database/printDatabase';
import { getDocumentProfiles } from '../printers/printerRoles';
import { getJob, insertJob, jobIdOfKey, storedJobIds } from './jobRows';

/** The key of a document's job on a further printer. */
export function printerJobKey(documentKey: string, profile: PrinterProfile | null): string {
  return `${documentKey}:printer:${profile ? printerProfileIdentity(profile) : 'none'}`;
}

async function insertBatch(transaction: SqlSession, first: PrintDocument, extras: PrintDocument[]) {
  const { restaurantId, dedupKey } = first;
  const storedAt = timestamp();
  const ids: number[] = [];
  for (const document of [first, ...extras]) {
    if (document.restaurantId !== restaurantId || document.dedupKey !== dedupKey) {
      throw new Error('Print batch must belong to the same order and location.');
    }
    const printers = await getDocumentProfiles(document, transaction);
    // A document without a printer waits for one, except an online order, which is left to another device.
    const targets = printers.length > 0 || document.onlineOrderId ? printers : [null];
    const documentKey = extras.length > 0 ? `${dedupKey}:${document.kind}` : dedupKey;
    for (const profile of targets) {
      const job = {
        document,
        dedupKey: ids.length === 0 ? dedupKey : printerJobKey(documentKey, profile),
        profile: profile && JSON.stringify(profile),
        storedAt,
      };
      ids.push(await insertJob(transaction, job));
    }
  }
  return ids;
}

/**
 * Stores a document as one job for each printer that accepts it, all or nothing. Storing it again, also after a
 * restart, adds nothing and answers the same jobs.
 */
export async function enqueueDocuments(document: PrintDocument, extraDocuments: PrintDocument[] = []) {
  const { restaurantId, dedupKey } = document;
  const batch = await inPrintTransaction(async (transaction) => {
    const stored = await storedJobIds(transaction, restaurantId, dedupKey);
    const ids = stored.length > 0 ? stored : await insertBatch(transaction, document, extraDocuments);
    if (ids.length === 0) return ids;
    await transaction.run(
      'INSERT OR IGNORE INTO print_batches (restaurant_id, dedup_key, job_ids) VALUES (?, ?, ?)',
      [restaurantId, dedupKey, JSON.stringify(ids)],
    );
    return ids;
  });
  return Promise.all(batch.map((id) => getJob(restaurantId, id)));
}

/** Stores one job, for the given printer or the document's default one, unless its key is stored already. */
export async function enqueueDocument(
  document: PrintDocument,
  profile?: PrinterProfile,
  dedupKey = document.dedupKey,
): Promise<PrintJob> {
  if (profile) assertPrinterProfile(profile);
  const { restaurantId } = document;
  const id = await inPrintTransaction(async (transaction) => {
    const stored = await jobIdOfKey(transaction, restaurantId, dedupKey);
    if (stored !== null) return stored;
    const target = profile ?? (await getDocumentProfiles(document, transaction))[0];
    return insertJob(transaction, { document, dedupKey, profile: target ? JSON.stringify(target) : null });
  });
  return getJob(restaurantId, id);
}
