import { useMemo, useRef } from 'react';
import { indexById } from '@/lib/collections';
import { reuseJsonSnapshot } from '@/lib/json';
import type { ItemCardView } from '@/menu/model/itemCardView';
import type { ItemView } from '@/menu/model/menuViews';
import { campaignCardOffer, type DealOption } from '../../model/campaigns/dealOptions';

/** The items as cards. A card that comes out the same keeps its identity, so the grid does not redraw it. */
export function useItemCards(items: readonly ItemView[], deals: readonly DealOption[]): ItemCardView[] {
  const shown = useRef<ItemCardView[]>([]);
  return useMemo(() => {
    const known = indexById(shown.current);
    const cards = items.map((item) => {
      const card: ItemCardView = { ...item, lightBorder: 'light', ...campaignCardOffer(item, deals) };
      return reuseJsonSnapshot(known.get(item.id) ?? card, card);
    });
    shown.current = reuseJsonSnapshot(shown.current, cards);
    return shown.current;
  }, [items, deals]);
}
