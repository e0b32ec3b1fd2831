import { useMemo, useRef } from 'react';
import { indexById } from '@/lib/collections';
import { reuseJsonSnapshot } from '@/lib/json';
import { useStore } from '@/lib/useStore';
import type { ArrangeMode } from '@/menu/data/arrange/arrangeMode';
import { arrangedItems } from '@/menu/model/arrange/arrangement';
import { cardOf, PLAIN_LOOK } from '@/menu/model/arrange/cardLook';
import type { ItemCardView } from '@/menu/model/itemCardView';
import type { ItemView } from '@/menu/model/menuViews';
import { useTheme } from '@/ui/theme/useTheme';
import { campaignCardOffer, type DealOption } from '../../model/campaigns/dealOptions';

/** The items as cards. A card that comes out the same keeps its identity, so the grid does not redraw it. */
export function useItemCards(
  items: readonly ItemView[],
  deals: readonly DealOption[],
  arrange: ArrangeMode,
): ItemCardView[] {
  const { mode } = useTheme();
  const savedLook = useStore(arrange.state, (state) => state.savedLook ?? PLAIN_LOOK);
  const arrangement = useStore(arrange.state, (state) => state.arrangement);
  const shown = useRef<ItemCardView[]>([]);

  return useMemo(() => {
    const cards = arrangement
      ? arrangedItems(arrangement, items).map((item) => cardOf(item, arrangement, mode))
      : items.map((item) => ({ ...cardOf(item, savedLook, mode), ...campaignCardOffer(item, deals) }));
    const known = indexById(shown.current);
    const reused = cards.map((card) => reuseJsonSnapshot(known.get(card.id) ?? card, card));
    shown.current = reuseJsonSnapshot(shown.current, reused);
    return shown.current;
  }, [items, deals, savedLook, arrangement, mode]);
}
