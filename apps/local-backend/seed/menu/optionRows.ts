/*
 * Writes the rows for what can be chosen with an item: shared variations, modifier groups with
 * their modifiers, and quick groups with their keywords. A modifier is shared by title between
 * groups, while its place in each group is a separate link row. Quick groups read those link rows
 * to work out which modifiers they cover, so they depend on what addModifierGroup has already put
 * in the draft.
 */
import type { KeywordPlan, ModifierGroupPlan, OptionPlan, QuickGroupPlan } from './menuPlan';
import type { MenuDraft } from './menuTables';

export function addVariationGroup(
  { rows, id }: MenuDraft,
  group: string,
  adjustments: Record<string, number>,
) {
  const variation_group_id = id('variationGroup', group);
  rows.variation_groups.push({ id: variation_group_id, title: group });
  // The amounts here are differences from the item's price, unlike the whole prices that addItem
  // stores for a single item.
  Object.entries(adjustments).forEach(([title, price_adjustment_cents], position) => {
    rows.variations.push({
      id: id('variation', group, title),
      variation_group_id,
      title,
      price_adjustment_cents,
      position,
    });
  });
}

function addModifier({ rows, id }: MenuDraft, option: OptionPlan) {
  const modifier_id = id('modifier', option.title);
  // The first description wins. A later group that lists the same title gets its link row from
  // addModifierGroup, but its price, stock and variation prices are ignored.
  if (rows.modifiers.some((row) => row.id === modifier_id)) return;
  rows.modifiers.push({
    id: modifier_id,
    title: option.title,
    price_cents: option.price ?? 0,
    status: 'active',
    tracks_inventory: option.soldOut ?? false,
    stock_quantity: option.soldOut ? 0 : null,
    source_item_id: option.isItem ? id('item', option.title) : null,
  });
  // These ids match addVariationGroup's only if group and title are spelt the same; the variation
  // rows need not exist yet.
  for (const [group, prices] of Object.entries(option.prices ?? {})) {
    for (const [title, price_cents] of Object.entries(prices)) {
      rows.modifier_variation_prices.push({
        modifier_id,
        variation_id: id('variation', group, title),
        price_cents,
      });
    }
  }
}

export function addModifierGroup(draft: MenuDraft, group: ModifierGroupPlan): void {
  const { rows, id } = draft;
  rows.modifier_groups.push({
    id: id('group', group.title),
    title: group.title,
    description: null,
    is_required: Boolean(group.min),
    is_included: group.included ?? false,
    min_selections: group.min ?? 0,
    max_selections: group.max ?? null,
    allow_multiple_per_modifier: group.multiple ?? false,
    include_keywords_in_prep: !group.hideTitleInKitchen,
    collapse_modifiers: group.collapsed ?? false,
    disable_variations: group.withoutVariations ?? false,
  });
  // The modifier comes before its link, yet the link is written even when addModifier returns
  // early, so a shared modifier appears in each group that lists it.
  group.options.forEach((option, position) => {
    addModifier(draft, option);
    rows.modifier_group_modifiers.push({
      id: id('option', group.title, option.title),
      modifier_group_id: id('group', group.title),
      modifier_id: id('modifier', option.title),
      is_bundle_included: option.bundled ?? false,
      is_free: false,
      position,
    });
  });
}

/**
 * `free` is tested first, so it beats a surcharge. A surcharge of 0 counts as none and gives
 * 'modifier_cost'.
 */
function pricingMode({ free, surcharge }: KeywordPlan): string {
  if (free) return 'eliminate_modifier_cost';
  return surcharge ? 'additional_cost' : 'modifier_cost';
}

/** The modifier groups that it names must have been added. */
export function addQuickGroup({ rows, id }: MenuDraft, group: QuickGroupPlan): void {
  const tweak_group_id = id('quickGroup', group.title);
  rows.tweak_groups.push({ id: tweak_group_id, title: group.title });
  group.keywords.forEach((keyword, position) => {
    rows.tweaks.push({
      id: id('keyword', group.title, keyword.label),
      tweak_group_id,
      label: keyword.label,
      placement: keyword.placement,
      color_hex: keyword.color ?? null,
      price_cents: keyword.surcharge ?? 0,
      pricing_mode: pricingMode(keyword),
      position,
    });
  });

  const parentIds = group.groups.map((title) => id('group', title));
  parentIds.forEach((modifier_group_id, position) => {
    rows.tweak_group_modifier_groups.push({ tweak_group_id, modifier_group_id, position });
  });
  // A title that matches no added group finds no rows here and adds no modifiers, though its group
  // link above is still written.
  const members = parentIds.flatMap((parentId) =>
    rows.modifier_group_modifiers
      .filter((row) => row.modifier_group_id === parentId)
      .map((row) => row.modifier_id),
  );
  // A modifier in several groups must be linked once. Groups holding x, y and y, z give x, y, y,
  // z, and the Set keeps x, y, z at positions 0, 1 and 2.
  [...new Set(members)].forEach((modifier_id, position) => {
    rows.tweak_group_modifiers.push({ tweak_group_id, modifier_id, position });
  });
}
