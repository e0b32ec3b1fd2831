/*
 * Connects a page of tickets to the scrolling grid: it supplies the card renderer, the words for
 * an empty list and the call that extends the page. The grid decides which cards to mount and
 * hands back the card height, which it measures itself.
 */
import { CallBellIcon } from 'phosphor-react-native/src/icons/CallBell';
import { useCallback } from 'react';
import { isUrgent } from '../model/kitchenFilters';
import type { KitchenOrder } from '../model/kitchenOrders';
import type { GridColumns } from '../model/ticketGrid';
import type { TicketSelection } from '../model/ticketSelection';
import { TicketCard } from './card/TicketCard';
import type { SharedCardProps } from './card/ticketProps';
import { KitchenGrid } from './KitchenGrid';
import { NoCards, Waiting } from './Placeholders';
import type { TicketPage } from './useTicketPage';

interface TicketGridProps extends GridColumns {
  page: TicketPage;
  selection: TicketSelection;
  hasOpenTickets: boolean;
  cardProps: SharedCardProps;
}

function emptyWords(completed: boolean, hasOpenTickets: boolean) {
  // The order matters: a completed selection gets its own words even if open tickets exist, and
  // the message about filters needs open tickets that the selection hides.
  if (completed) return { title: 'No completed orders', line: 'Completed tickets appear here.' };
  if (hasOpenTickets)
    return { title: 'No matching orders', line: 'Choose another filter to see your tickets.' };
  return { title: "You're all caught up", line: 'New orders will appear automatically.' };
}

export function TicketGrid({
  page,
  selection,
  hasOpenTickets,
  cardProps,
  columns,
  cardWidth,
}: TicketGridProps) {
  // The grid's cells are memoised on this function, so it must change only when a card's look
  // does. An inline function would redraw each mounted card whenever a row scrolls past.
  const renderCard = useCallback(
    (order: KitchenOrder, cardHeight: number) => (
      <TicketCard
        {...cardProps}
        order={order}
        urgent={isUrgent(order)}
        itemFilter={selection.itemKey}
        cardWidth={cardWidth}
        cardHeight={cardHeight}
      />
    ),
    [cardProps, selection.itemKey, cardWidth],
  );

  // A new page key or card width remounts the grid, so it starts at the top and its cards do not
  // glide in from the old layout. While the page is waiting, an empty list shows the large spinner
  // instead of claiming there are no orders; a filled one gets the small row at its end.
  return (
    <KitchenGrid
      key={`${page.key}:${cardWidth}`}
      data={page.drawable}
      columns={columns}
      cardWidth={cardWidth}
      hasMore={page.hasMore}
      loadingMore={page.isWaiting}
      onEndReached={page.extend}
      empty={
        page.isWaiting ? (
          <Waiting label="Loading kitchen tickets" />
        ) : (
          <NoCards Icon={CallBellIcon} {...emptyWords(selection.completed, hasOpenTickets)} />
        )
      }
      renderItem={renderCard}
    />
  );
}
