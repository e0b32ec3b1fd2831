// @vitest-environment jsdom
import { it } from 'vitest';
import { replaceRow } from '@/kitchen/model/feedUpdates';
import { TicketCard } from '@/kitchen/view/card/TicketCard';
import { useDayTickets } from '@/kitchen/view/useDayTickets';
import type { KitchenFeed } from '@/tabs/model/kitchenFeed';
import { fakeFrames } from '@/ui/testing/frames';
import { rendersDuring } from '@/ui/testing/renderCounter';
import { renderUi } from '@/ui/testing/renderUi';
import { figuresOf } from './support/figures';

const report = figuresOf('Kitchen');
const CARDS_ON_VIEW = 12;

/**
 * The hook still handles the whole feed; the cut to 12 comes after it, so 500 orders are worked
 * through but few cards are mounted.
 */
function Display({ feed }: { feed: KitchenFeed }) {
  return useDayTickets(feed)
    .slice(0, CARDS_ON_VIEW)
    .map((order) => <TicketCard key={order.id} order={order} cardWidth={300} cardHeight={330} />);
}

it('redraws among 500 open orders', async () => {
  const wait = fakeFrames();
  const orders = Array.from({ length: 500 }, (_, index) => ({
    id: `order-${index}`,
    status: 'accepted',
    daily_order_number: index + 1,
    placed_at: new Date().toISOString(),
    order_items: [{ id: 'soup', title_snapshot: 'Soup', configuration_snapshot: { prepTimeMinutes: 10 } }],
  }));
  const feed = { orders, variations: [], groups: [] };
  const { rerender } = renderUi(<Display feed={feed} />);

  // Index 3 is among the first 12 orders, so its card is on view. The other orders go in as the
  // same objects.
  const changed = replaceRow(feed, { ...orders[3], note: 'No salt' });
  const change = await rendersDuring(() => rerender(<Display feed={changed} />));
  // If no card was counted at all, the figure is NaN and not 0, which would look like a perfect
  // result.
  report('Cards redrawn by one change', change.TicketCard ?? Number.NaN, { budget: 1, unit: 'renders' });

  const ticks = await rendersDuring(() => wait(3_000));
  // Zero card renders mean something only if the clocks did tick. Without a TicketClock render the
  // figure is therefore NaN; with one, missing card renders count as 0.
  const cardRenders = ticks.TicketClock ? (ticks.TicketCard ?? 0) : Number.NaN;
  report('Cards redrawn by three ticks of their clocks', cardRenders, { budget: 0, unit: 'renders' });
});
