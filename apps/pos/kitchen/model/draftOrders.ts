import { oncePerRecord } from '@/lib/collections';
import type { KitchenOrderRow } from '@/tabs/model/kitchenFeed';
import { isTableTicket, type Tab } from '@/tabs/model/tab';
import type { TabDraft } from '@/tabs/model/tabDraft';
import { posTabTitle } from '@/tabs/model/tabTitles';

export type DraftEntry = { tab: Tab; draft: TabDraft };

/** An open tab in the shape of a kitchen order, so that the same card can draw it. */
export const draftOrderRow = oncePerRecord(
  ({ tab, draft }: DraftEntry): KitchenOrderRow => ({
    id: tab.id,
    session_ticket_number: tab.sessionTicketNumber,
    order_number: String(tab.tabNumber),
    status: 'draft',
    fulfillment_type: draft.fulfillmentType,
    // Every table has a ticket #1.
    fulfillment_snapshot: isTableTicket(tab) && { ticket_title: posTabTitle(tab) },
    customer_snapshot: { full_name: draft.deliveryDetails?.name ?? tab.deliveryDetails?.name ?? '' },
    placed_at: tab.openedAt,
    note: draft.note,
    currency: tab.currency,
    order_items: draft.items.map((line, position) => ({
      id: line.id,
      source_item_id: line.itemId,
      title_snapshot: line.title,
      quantity: line.quantity,
      position,
      configuration_snapshot: line,
      total_minor: line.totalMinor,
    })),
  }),
);
