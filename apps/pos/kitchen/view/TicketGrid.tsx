import { CallBellIcon } from 'phosphor-react-native/src/icons/CallBell';
import { isUrgent } from '../model/kitchenFilters';
import type { GridColumns } from '../model/ticketGrid';
import type { TicketSelection } from '../model/ticketSelection';
import { TicketCard } from './card/TicketCard';
import type { TicketCardProps } from './card/ticketProps';
import { KitchenGrid } from './KitchenGrid';
import { NoCards, Waiting } from './Placeholders';
import type { TicketPage } from './useTicketPage';

interface TicketGridProps extends GridColumns {
  page: TicketPage;
  selection: TicketSelection;
  hasOpenTickets: boolean;
  cardProps: Pick<TicketCardProps, 'actions' | 'printingId' | 'timezone'>;
}

function emptyWords(completed: boolean, hasOpenTickets: boolean) {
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
      renderItem={(order, cardHeight) => (
        <TicketCard
          {...cardProps}
          order={order}
          urgent={isUrgent(order)}
          itemFilter={selection.itemKey}
          cardWidth={cardWidth}
          cardHeight={cardHeight}
        />
      )}
    />
  );
}
