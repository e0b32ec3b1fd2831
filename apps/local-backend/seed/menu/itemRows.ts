/*
 * Turns one planned item into its row in `items` and the rows that link it to its variation,
 * modifier and quick groups. Everything is appended to the shared draft, and ids come from titles,
 * so a group may be named here before its own rows are written. Array order in the plan becomes
 * `position`.
 */
import type { ItemPlan, ItemVariationsPlan } from './menuPlan';
import type { MenuDraft } from './menuTables';

function addVariations({ rows, id }: MenuDraft, item: string, plan: ItemVariationsPlan, position: number) {
  const item_id = id('item', item);
  const variation_group_id = id('variationGroup', plan.group);
  rows.item_variation_groups.push({ item_id, variation_group_id, position });

  // Positions follow the key order of `own`, and JavaScript puts whole-number keys first: 'Small'
  // and '12' come out as '12', 'Small' however they were written.
  Object.entries(plan.own ?? {}).forEach(([title, price_cents], place) => {
    const item_variation_id = id('itemVariation', item, title);
    rows.item_variations.push({
      id: item_variation_id,
      item_id,
      variation_group_id,
      source_variation_id: null,
      title,
      price_cents,
      position: place,
    });
    for (const [modifier, price] of Object.entries(plan.modifierPrices?.[title] ?? {})) {
      const modifier_id = id('modifier', modifier);
      rows.item_variation_modifier_prices.push({ item_variation_id, modifier_id, price_cents: price });
    }
  });
  // The id must be asked for with the same group and title as in addVariationGroup; a misspelt
  // title gets an id that no variation row has.
  for (const [title, price_cents] of Object.entries(plan.prices ?? {})) {
    rows.item_variation_prices.push({
      item_id,
      variation_id: id('variation', plan.group, title),
      price_cents,
    });
  }
}

export function addItem(draft: MenuDraft, item: ItemPlan): void {
  const { rows, id } = draft;
  const item_id = id('item', item.title);
  rows.items.push({
    id: item_id,
    title: item.title,
    status: item.status ?? 'active',
    price_cents: item.price,
    has_variable_pricing: false,
    tax_category: item.tax ?? 'standard',
    color_hex: item.color ?? null,
    pos_dark_bevel: 0.3,
    pos_light_bevel: null,
    prep_time_minutes: item.prepMinutes ?? null,
    stock_quantity: item.stock ?? null,
  });
  item.variations?.forEach((plan, position) => {
    addVariations(draft, item.title, plan, position);
  });
  item.groups?.forEach((title, position) => {
    rows.item_modifier_groups.push({ item_id, modifier_group_id: id('group', title), position });
  });
  item.quick?.forEach((title, position) => {
    rows.item_tweak_groups.push({ item_id, tweak_group_id: id('quickGroup', title), position });
  });
}
