/*
 * Builds all the rows of a menu in memory, without touching the database. menuRows makes one draft
 * and hands it to each step, and the steps append to its arrays. Rows find each other through
 * `id`, which answers alike for equal titles, so most steps could run in another order; quick
 * groups are the exception.
 */
import { addItem } from './itemRows';
import type { CategoryPlan, ItemPlan, MenuPlan } from './menuPlan';
import { type IdOf, MENU_TABLES, type MenuDraft, type MenuRows } from './menuTables';
import { addModifierGroup, addQuickGroup, addVariationGroup } from './optionRows';

function addMenus({ rows, id }: MenuDraft, plan: MenuPlan) {
  const catalogue_id = id('catalogue');
  rows.catalogues.push({ id: catalogue_id, title: 'In house' });

  // An empty `menus` list is not replaced: it gives a catalogue with no menu at all.
  const menus = plan.menus ?? [{ title: 'Menu', categories: plan.categories.map(({ title }) => title) }];
  menus.forEach(({ title, categories, hours = [] }, position) => {
    const menu_id = id('menu', title);
    const catalogue_menu_id = id('catalogueMenu', title);
    rows.menus.push({ id: menu_id, title });
    rows.catalogue_menus.push({ id: catalogue_menu_id, catalogue_id, menu_id, is_active: true, position });
    for (const { days, from, to } of hours) {
      rows.menu_schedules.push(
        ...days.map((day) => ({ menu_id, day_of_week: day, start_time: from, end_time: to })),
      );
    }
    categories.forEach((category, place) => {
      const category_id = id('category', category);
      rows.catalogue_categories.push({ catalogue_menu_id, category_id, is_active: true, position: place });
    });
  });
}

function addCategory(draft: MenuDraft, category: CategoryPlan) {
  const { rows, id } = draft;
  const category_id = id('category', category.title);
  // Besides returning the link rows, this adds the item itself when it is described in full. A
  // title adds nothing to `items`, so one full description must exist somewhere in the plan, and a
  // second one would repeat the row under the same id.
  const placements = (items: (ItemPlan | string)[], parent: object) =>
    items.map((item, position) => {
      if (typeof item !== 'string') addItem(draft, item);
      const item_id = id('item', typeof item === 'string' ? item : item.title);
      return { ...parent, item_id, is_active: true, position };
    });

  rows.categories.push({ id: category_id, title: category.title, image_url: category.icon ?? null });
  rows.category_items.push(...placements(category.items, { category_id }));
  Object.entries(category.subcategories ?? {}).forEach(([title, items], position) => {
    // The category's title is part of the name, so 'Red' under two categories gives two
    // subcategories.
    const subcategory_id = id('subcategory', category.title, title);
    rows.subcategories.push({ id: subcategory_id, title });
    rows.category_subcategories.push({ category_id, subcategory_id, is_active: true, position });
    rows.subcategory_items.push(...placements(items, { subcategory_id }));
  });
}

/** The table rows of a written menu. Without `menus`, it gets one that holds every category. */
export function menuRows(plan: MenuPlan, id: IdOf): MenuRows {
  const rows = {} as MenuRows;
  // Tables that no step fills still need their empty list, because insertMenu goes through every
  // name in MENU_TABLES.
  for (const table of MENU_TABLES) rows[table] = [];
  const draft = { rows, id };

  addMenus(draft, plan);
  for (const category of plan.categories) addCategory(draft, category);
  for (const [title, shared] of Object.entries(plan.variationGroups ?? {}))
    addVariationGroup(draft, title, shared);
  for (const group of plan.modifierGroups ?? []) addModifierGroup(draft, group);
  // Has to come after the modifier groups, whose link rows addQuickGroup reads back from the
  // draft.
  for (const group of plan.quickGroups ?? []) addQuickGroup(draft, group);
  return rows;
}
