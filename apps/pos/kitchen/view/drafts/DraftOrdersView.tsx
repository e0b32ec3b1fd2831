import { MartiniIcon } from 'phosphor-react-native/src/icons/Martini';
import { useCallback, useMemo, useState } from 'react';
import { backendNow } from '@/lib/backendTime';
import { useStore } from '@/lib/useStore';
import { pendingLinks } from '@/payments/data/links/pendingLinks';
import { useTill } from '@/session/view/useTill';
import { openDraft } from '@/tabs/data/handOffs';
import type { Tab } from '@/tabs/model/tab';
import { useSettled } from '@/ui/buttons/useSettled';
import { useErrorToast } from '@/ui/notices/useErrorToast';
import { useVisibleEffect } from '@/ui/screens/screenEffects';
import { useStableCallback } from '@/ui/useStableCallback';
import { createDraftList, type DraftList } from '../../data/draftList';
import { draftOrderRow } from '../../model/draftOrders';
import { isUrgent } from '../../model/kitchenFilters';
import { createKitchenOrderProjector, type KitchenOrder } from '../../model/kitchenOrders';
import { type GridColumns, pageSizeFor } from '../../model/ticketGrid';
import { TicketCard } from '../card/TicketCard';
import type { DraftActions } from '../card/ticketProps';
import { KitchenGrid } from '../KitchenGrid';
import { NoCards, Waiting } from '../Placeholders';

const NO_DRAFTS = { title: 'No draft orders' };
const NO_QUICK_TABS = {
  Icon: MartiniIcon,
  title: 'No quick tabs yet',
  line: 'This is where you’ll see your quick tabs as you open them in Korvel.',
};

interface DraftOrdersViewProps extends GridColumns {
  /** Quick tabs alone, empty ones too. */
  barOnly?: boolean;
  /** Seat a quick tab at a table. */
  onMove(tab: Tab): void;
}

function useDraftActions(list: DraftList, onMove: (tab: Tab) => void): DraftActions {
  const { staff } = useTill();
  const tabOf = (tabId: string) => list.state.get().entries.find(({ tab }) => tab.id === tabId)?.tab;

  const open = useStableCallback((tabId: string) => {
    const tab = tabOf(tabId);
    if (tab && !list.state.get().voidingId) openDraft(tab);
  });
  const move = useStableCallback((tabId: string) => {
    const tab = tabOf(tabId);
    if (tab) onMove(tab);
  });
  const voidTab = useStableCallback((tabId: string) => list.voidTab(tabId, staff.id));
  return useMemo(() => ({ open, move, voidTab }), [open, move, voidTab]);
}

/** Open tabs as cards. They have no kitchen order yet, so they are polled for while on view. */
export function DraftOrdersView({ columns, cardWidth, barOnly = false, onMove }: DraftOrdersViewProps) {
  const restaurantId = useTill().restaurant.id;
  const [list] = useState(() => createDraftList({ restaurantId, barOnly, pageSize: pageSizeFor(columns) }));
  useVisibleEffect(() => list.follow(), [list]);

  const { entries, variations, total, limit, loading, error, voidingId } = useStore(list.state);
  const linkedIds = useStore(pendingLinks, ({ tabIds }) => tabIds);
  const draft = useDraftActions(list, onMove);
  useErrorToast(error, barOnly ? 'Could not update quick tabs' : 'Could not update drafts');

  const [project] = useState(createKitchenOrderProjector);
  const cards = useMemo(() => {
    const orders = entries.filter(({ tab }) => !linkedIds.includes(tab.id)).map(draftOrderRow);
    return project({ orders, variations, groups: [] }, backendNow());
  }, [entries, linkedIds, variations, project]);

  const mayVoid = useSettled(cards.map(({ id }) => id).join());

  const renderCard = useCallback(
    (order: KitchenOrder, cardHeight: number) => (
      <TicketCard
        order={order}
        draft={draft}
        draftBusy={voidingId === order.id}
        mayVoid={mayVoid}
        urgent={!barOnly && isUrgent(order)}
        cardWidth={cardWidth}
        cardHeight={cardHeight}
      />
    ),
    [draft, voidingId, mayVoid, barOnly, cardWidth],
  );

  return (
    <KitchenGrid
      data={cards}
      columns={columns}
      cardWidth={cardWidth}
      hasMore={limit < total}
      loadingMore={loading}
      onEndReached={list.loadMore}
      empty={
        loading ? <Waiting label="Loading tabs" /> : <NoCards {...(barOnly ? NO_QUICK_TABS : NO_DRAFTS)} />
      }
      renderItem={renderCard}
    />
  );
}
