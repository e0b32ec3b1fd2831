/*
 * Puts the kitchen screen together: the feed becomes the day's tickets, the selection narrows
 * these to the ones shown, and paging cuts those down to what the grid draws. Selection and focus
 * live here, so the controls, the cards and the overlay change them through the setters passed
 * down. Details are requested from here too, for the current page and for the tickets around the
 * focused one.
 */
import { useEffect, useMemo, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useTill } from '@/session/view/useTill';
import { startWalkIn } from '@/tabs/data/handOffs';
import { layout } from '@/ui/layout';
import { CheckoutLayer } from '@/ui/modals/CheckoutLayer';
import { OfflineState } from '@/ui/OfflineState';
import { usePosOffline } from '@/ui/usePosOffline';
import { gridColumns } from '../model/ticketGrid';
import { ALL_OPEN_TICKETS, selectedTickets } from '../model/ticketSelection';
import { KdsControls, SIDE_COLUMN_WIDTH } from './controls/KdsControls';
import { DraftOrdersView } from './drafts/DraftOrdersView';
import { FocusOverlay } from './FocusOverlay';
import { Waiting } from './Placeholders';
import { TicketGrid } from './TicketGrid';
import { useDayTickets } from './useDayTickets';
import { useKitchenOrders } from './useKitchenOrders';
import { useSharedCardProps } from './useSharedCardProps';
import { useTicketFocus } from './useTicketFocus';
import { useTicketPage } from './useTicketPage';

const WIDE_FROM = 760;
const COLUMN_GAP = 28;
const MARGIN = 16;

function useKdsLayout() {
  const { width } = useWindowDimensions();
  const wide = width >= WIDE_FROM;
  // Takes off what the styles below spend on spacing. A narrow screen has 8 on both sides, so 700
  // leaves 684 for the grid; a wide one has 16 on the right, plus the side column and the gap next
  // to it. A change to those styles must be repeated here, or the cards will not fit their
  // columns.
  return { wide, grid: gridColumns(width - MARGIN - (wide ? SIDE_COLUMN_WIDTH + COLUMN_GAP : 0)) };
}

/** "Expedite": the business day's kitchen tickets, and the drafts that have not been sent yet. */
export function KdsScreen() {
  const { restaurant } = useTill();
  const offline = usePosOffline();
  const { wide, grid } = useKdsLayout();
  const { feed, connectionReady, act, ensureDetails } = useKitchenOrders(restaurant.id);
  const [selection, setSelection] = useState(ALL_OPEN_TICKETS);

  const tickets = useDayTickets(feed);
  const shown = useMemo(() => selectedTickets(tickets, selection), [tickets, selection]);
  const page = useTicketPage(shown, selection, grid.columns);
  const [focus, setFocusedId] = useTicketFocus(tickets, shown);
  const cardProps = useSharedCardProps(feed, act, setFocusedId);

  // Asks for the focused ticket and one on each side, so that a swipe finds its neighbour loaded
  // or on its way. Index 3 takes 2 to 4, and index 0 takes 0 and 1; without Math.max the slice
  // would start at -1, which counts from the end. An id can occur twice when the focused ticket is
  // also on the page.
  useEffect(() => {
    if (selection.drafts) return;
    const aroundFocus = focus?.tickets.slice(Math.max(0, focus.index - 1), focus.index + 2) ?? [];
    ensureDetails([...page.tickets, ...aroundFocus].map(({ id }) => id));
  }, [selection.drafts, page.tickets, focus, ensureDetails]);

  // These returns must stay below the hooks, which have to run in the same order on every render.
  // Being offline wins over a missing feed, so the spinner is not shown for a feed that cannot
  // load.
  if (offline) return <OfflineState />;
  if (!feed) return <Waiting label="Loading kitchen tickets" />;

  // The empty-state flag looks at all of the day's tickets and not at the shown ones, which lets
  // the grid tell a filter without matches from a kitchen without work. The drafts view is keyed
  // by column count, so it mounts afresh when that changes.
  return (
    <View testID="kitchen" aria-busy={!connectionReady} style={wide ? styles.wide : styles.narrow}>
      <KdsControls wide={wide} tickets={tickets} selection={selection} onSelect={setSelection} />
      <View style={layout.fill}>
        {selection.drafts ? (
          <DraftOrdersView {...grid} key={grid.columns} onMove={startWalkIn} />
        ) : (
          <TicketGrid
            {...grid}
            page={page}
            selection={selection}
            hasOpenTickets={tickets.some(({ completed }) => !completed)}
            cardProps={cardProps}
          />
        )}
      </View>
      <CheckoutLayer visible={focus !== null}>
        {focus && <FocusOverlay {...focus} cardProps={cardProps} onFocus={setFocusedId} />}
      </CheckoutLayer>
    </View>
  );
}

const styles = StyleSheet.create({
  wide: { flex: 1, flexDirection: 'row', gap: COLUMN_GAP, paddingRight: MARGIN },
  narrow: { flex: 1, paddingHorizontal: MARGIN / 2 },
});
