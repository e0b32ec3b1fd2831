import { showLastingNoticeAt } from '@/app/session/data/lastingNotices';
import { getDocumentProfiles } from './printers/printerRoles';
import { isSetUpElsewhere } from './sync/printerBackup';

/** Assumed while nobody can say. */
async function hasPaper(restaurantId: string): Promise<boolean> {
  const ticket = { restaurantId, kind: 'kitchen' } as const;
  try {
    return (await getDocumentProfiles(ticket)).length > 0 || (await isSetUpElsewhere(ticket));
  } catch {
    return true;
  }
}

/**
 * For what the kitchen's display shows by itself, and its paper does not. Each stays until staff have passed it on. Where no
 * device prints tickets there is nothing to pass on.
 */
export async function tellKitchen(restaurantId: string, message: string): Promise<void> {
  if (await hasPaper(restaurantId))
    showLastingNoticeAt(restaurantId, { kind: 'info', title: 'Tell the kitchen', message, order: message });
}

/** The next party at the old table gets tickets of that name too. */
export const tellOfMovedPaper = (restaurantId: string, from: string, to: string): Promise<void> =>
  tellKitchen(restaurantId, `Dishes for ${to} are on paper tickets that still say ${from}.`);
