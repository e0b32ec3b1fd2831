import type { TabDraftItem } from '@/item-config/model/tabDraftItem';
import { showNotices } from '@/ui/notices/showNotices';
import { withoutCampaignDiscount } from '../../model/campaigns/campaignPricing';
import type { HeldOrder } from '../../model/heldOrder';
import { isSameLine } from '../../model/tabDraft';
import { posTabTitle } from '../../model/tabTitles';

/** The order's lines that are not, just as they stand, among those that are stored. */
function unsavedLines({ lines }: HeldOrder, stored: readonly TabDraftItem[]): TabDraftItem[] {
  const entered = stored.map(withoutCampaignDiscount);
  return lines.filter((line) => !entered.some((each) => isSameLine(each, line)));
}

/** Called as an order leaves the screen, so that no line leaves with it unnoticed. */
export function announceUnsavedLines(order: HeldOrder, stored: readonly TabDraftItem[]): void {
  const names = unsavedLines(order, stored).map(({ quantity, title }) => `${quantity}x ${title}`);
  if (names.length === 0) return;
  const where = order.tab ? ` on ${posTabTitle(order.tab)}` : '';
  const message = `${names.join(', ')} could not be saved${where}. Check the order and add what is missing.`;
  showNotices([{ kind: 'error', size: 'large', lasting: true, title: 'Items not saved', message }]);
}
