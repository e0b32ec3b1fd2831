import { useDeferredValue, useMemo, useState } from 'react';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { useStore } from '@/lib/useStore';
import { configurableItemsOf } from '@/menu/model/buildConfigurableItems';
import type { MenuSnapshot } from '@/menu/model/menuSnapshot';
import {
  getCategoryViews,
  getItemViews,
  getMenuItemViews,
  type MenuView,
  searchable,
} from '@/menu/model/menuViews';
import type { RailPage } from '@/menu/view/rail/useRailPager';
import { useLocationCurrency } from '@/session/view/useAuth';
import { showNotices } from '@/ui/notices/showNotices';
import { useStableCallback } from '@/ui/useStableCallback';
import type { OrderDesk } from '../../data/desk/orderDesk';
import type { Campaign } from '../../model/campaigns/campaign';
import { activeCampaigns } from '../../model/campaigns/campaignRules';
import { campaignOptions } from '../../model/campaigns/dealOptions';
import type { OrderDialogs } from '../dialogs/orderDialogs';

type Choice = {
  menuId: string | null;
  categoryId: string | null;
  campaignId: string | null;
  page: RailPage;
  /** What the grid shows. It does not follow the page until something on that page is chosen. */
  source: RailPage;
  filter: string;
};

const NOTHING_CHOSEN: Choice = {
  menuId: null,
  categoryId: null,
  campaignId: null,
  page: 'categories',
  source: 'categories',
  filter: '',
};

const PAGE_NOTICES = {
  categories: { title: 'Categories', message: 'Your item categories' },
  campaigns: { title: 'Deals', message: 'Your deals and discounts' },
};

function emptyMessageOf(filter: string, showsDeal: boolean): string {
  if (filter) return 'No items match this filter.';
  return showsDeal ? 'No eligible items in this menu.' : 'No items are assigned to this category.';
}

/** The clock's ticks redraw nothing until a campaign starts or ends. */
function useRunningCampaigns(desk: OrderDesk, timeZone: string): Campaign[] {
  const campaigns = useStore(desk.state, (state) => state.campaigns);
  const runningIds = useStore(desk.state, (state) =>
    activeCampaigns(state.campaigns, timeZone, state.now)
      .map(({ id }) => id)
      .join(),
  );
  return useMemo(
    () => campaigns.filter(({ id }) => runningIds.split(',').includes(id)),
    [campaigns, runningIds],
  );
}

export type ActiveMenus = { snapshot: MenuSnapshot; menus: [MenuView, ...MenuView[]] };

/** What is chosen on the rail and typed in the filter, and the items that come of it. */
export function useMenuBrowser(
  { snapshot, menus }: ActiveMenus,
  desk: OrderDesk,
  dialogs: OrderDialogs,
  arrangedCategoryId: string | null,
) {
  const [choice, setChoice] = useState(NOTHING_CHOSEN);
  const choose = (change: Partial<Choice>) => setChoice((current) => ({ ...current, ...change }));
  const currency = useLocationCurrency();
  const running = useRunningCampaigns(desk, snapshot.restaurant.timezone);
  const isDelivery = useStore(desk.state, (state) => state.order.tab?.fulfillmentType === 'delivery');

  const menu = menus.find(({ id }) => id === choice.menuId) ?? menus[0];
  const categories = useMemo(() => getCategoryViews(snapshot, menu), [snapshot, menu]);
  const category = categories.find(({ id }) => id === choice.categoryId) ?? categories[0];
  const chosen = { menuId: menu.id, categoryId: category?.id ?? null };
  // What is shown counts as chosen: once the menu reloads, another may be the first.
  if (chosen.menuId !== choice.menuId || chosen.categoryId !== choice.categoryId) choose(chosen);
  // A menu that reloads during Arrange must not slip another category's cards into the arrangement.
  const categoryId = arrangedCategoryId ?? chosen.categoryId;
  const deals = useMemo(() => {
    const money = (amountMinor: number) => formatMinorCurrency(amountMinor, currency);
    return campaignOptions(running, snapshot, categories, configurableItemsOf(snapshot), money, isDelivery);
  }, [running, snapshot, categories, currency, isDelivery]);
  const selectedDeal = deals.find(({ id }) => id === choice.campaignId);
  const dealItems = choice.source === 'campaigns' && !arrangedCategoryId ? selectedDeal?.items : undefined;

  // Typing comes first; the grid follows when there is time.
  const typed = useDeferredValue(choice.filter);
  const filter = arrangedCategoryId ? '' : searchable(typed.trim());
  const items = useMemo(() => {
    const itemsById = configurableItemsOf(snapshot);
    if (!filter) return dealItems ?? (categoryId ? getItemViews(snapshot, categoryId, itemsById) : []);
    const candidates = dealItems ?? getMenuItemViews(snapshot, categories, itemsById);
    return candidates.filter(({ title }) => searchable(title).includes(filter));
  }, [snapshot, categories, categoryId, dealItems, filter]);

  const onPageChange = useStableCallback((page: RailPage) => {
    if (page === choice.page) return;
    choose({ page });
    showNotices([{ kind: 'info', ...PAGE_NOTICES[page] }]);
  });
  const onCampaignChange = useStableCallback((campaignId: string) => {
    choose({ campaignId, page: 'campaigns', source: 'campaigns', filter: '' });
    const terms = deals.find(({ id }) => id === campaignId)?.configuration;
    if (terms?.usePromotionCodes) dialogs.set({ kind: 'promotionCode', expectedCode: terms.promotionCode });
  });
  const onCategoryChange = useStableCallback((id: string) =>
    choose({ categoryId: id, page: 'categories', source: 'categories', filter: '' }),
  );
  const onMenuChange = useStableCallback((menuId: string) =>
    choose({ menuId, categoryId: null, campaignId: null, source: 'categories', filter: '' }),
  );

  return {
    items,
    deals,
    /** Null while the grid shows a deal. */
    shownCategoryId: dealItems ? null : categoryId,
    emptyMessage: emptyMessageOf(filter, dealItems !== undefined),
    filterBar: { value: choice.filter, onChangeText: (text: string) => choose({ filter: text }) },
    rail: {
      menus,
      selectedMenuId: menu.id,
      categories,
      selectedCategoryId: categoryId,
      campaigns: deals,
      selectedCampaignId: selectedDeal?.id ?? null,
      page: choice.page,
      onPageChange,
      onCampaignChange,
      onCategoryChange,
      onMenuChange,
    },
  };
}
