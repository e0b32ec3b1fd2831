import {
  byPosition,
  compareAlphabetical,
  compareText,
  groupBy,
  indexById,
  oncePerRecord,
  uniqueBy,
} from '@/lib/collections';
import type { ConfigurableItem, ItemsById } from './configurableItem';
import type { ItemStatus, MenuItemRow, MenuSchedule, MenuSnapshot } from './menuSnapshot';

export type MenuView = {
  /** The same as `catalogueMenuId`. */
  id: string;
  catalogueMenuId: string;
  menuId: string;
  title: string;
  schedules: MenuSchedule[];
  timezone?: string;
};

export type CategoryView = {
  id: string;
  /** A category icon key. */
  imageUrl: string | null;
  /** Direct placements only, whatever their items' status. */
  itemCount: number;
  title: string;
};

export type ItemView = {
  id: string;
  title: string;
  status: ItemStatus;
  priceMinor: number;
  /** The price is a starting price. */
  hasVariablePricing: boolean;
  colorHex: string | null;
  darkBevel: number;
  lightBevel: number;
};

/** As searches compare titles: few keyboards offer the accents and the curly apostrophes that menus are printed with. */
export const searchable = (text: string): string =>
  text
    .normalize('NFD')
    .replace(/[\p{M}'’]/gu, '')
    .toLocaleLowerCase();

const DEFAULT_LIGHT_BEVEL = 0.6;

const activeInOrder = <Row extends { is_active: boolean; position: number }>(rows: readonly Row[]) =>
  byPosition(rows.filter((row) => row.is_active));

const indexOf = oncePerRecord((snapshot: MenuSnapshot) => ({
  items: indexById(snapshot.items),
  categoryItems: groupBy(activeInOrder(snapshot.categoryItems), (row) => row.category_id),
  subcategories: groupBy(activeInOrder(snapshot.categorySubcategories), (row) => row.category_id),
  subcategoryItems: groupBy(activeInOrder(snapshot.subcategoryItems), (row) => row.subcategory_id),
}));

export function menuItemRow(snapshot: MenuSnapshot, itemId: string): MenuItemRow | undefined {
  return indexOf(snapshot).items.get(itemId);
}

export function getMenuViews(snapshot: MenuSnapshot): MenuView[] {
  const menus = indexById(snapshot.menus);
  return activeInOrder(snapshot.catalogueMenus).flatMap((row) => {
    const menu = menus.get(row.menu_id);
    if (!menu) return [];
    return {
      id: row.id,
      catalogueMenuId: row.id,
      menuId: menu.id,
      title: menu.title,
      schedules: snapshot.menuSchedules.filter((schedule) => schedule.menu_id === menu.id),
      timezone: snapshot.restaurant.timezone,
    };
  });
}

export function getCategoryViews(snapshot: MenuSnapshot, menu: MenuView): CategoryView[] {
  const categories = indexById(snapshot.categories);
  const placed = snapshot.catalogueCategories.filter((row) => row.catalogue_menu_id === menu.catalogueMenuId);
  const rows =
    placed.length > 0 ? placed : snapshot.legacyMenuCategories.filter((row) => row.menu_id === menu.menuId);

  return rows
    .flatMap(({ category_id, is_active, position }) => {
      const category = categories.get(category_id);
      return category && is_active ? { ...category, position } : [];
    })
    .sort(
      (a, b) => a.position - b.position || compareAlphabetical(a.title, b.title) || compareText(a.id, b.id),
    )
    .map(({ id, title, image_url }) => ({
      id,
      imageUrl: image_url,
      itemCount: indexOf(snapshot).categoryItems.get(id)?.length ?? 0,
      title,
    }));
}

/** The category's own items, then those of its subcategories; each at its first place. */
export function categoryItemIds(snapshot: MenuSnapshot, categoryId: string): string[] {
  const { categoryItems, subcategories, subcategoryItems } = indexOf(snapshot);
  const direct = categoryItems.get(categoryId) ?? [];
  const indirect = (subcategories.get(categoryId) ?? []).flatMap(
    (row) => subcategoryItems.get(row.subcategory_id) ?? [],
  );
  return [...new Set([...direct, ...indirect].map((row) => row.item_id))];
}

function itemView(item: MenuItemRow, configurable: ConfigurableItem | undefined): ItemView {
  return {
    id: item.id,
    title: item.title,
    status: item.status,
    priceMinor: configurable?.basePriceMinor ?? item.price_cents,
    hasVariablePricing: item.has_variable_pricing || Boolean(configurable?.variationGroups.length),
    colorHex: item.color_hex,
    darkBevel: Number(item.pos_dark_bevel ?? 0),
    lightBevel: Number(item.pos_light_bevel ?? DEFAULT_LIGHT_BEVEL),
  };
}

export function getItemViews(snapshot: MenuSnapshot, categoryId: string, itemsById: ItemsById): ItemView[] {
  return categoryItemIds(snapshot, categoryId).flatMap((id) => {
    const item = menuItemRow(snapshot, id);
    return item && item.status !== 'disabled' ? itemView(item, itemsById.get(id)) : [];
  });
}

/** The items of several categories, each at its first place. */
export function getMenuItemViews(
  snapshot: MenuSnapshot,
  categories: readonly CategoryView[],
  itemsById: ItemsById,
): ItemView[] {
  const items = categories.flatMap((category) => getItemViews(snapshot, category.id, itemsById));
  return uniqueBy(items, (item) => item.id);
}
