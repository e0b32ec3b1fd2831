import { byPosition, groupBy, indexById, oncePerRecord } from '@/lib/collections';
import type {
  ConfigurableItem,
  ConfigurableModifierGroup,
  ConfigurableVariationGroup,
  ItemsById,
  ModifierOption,
  TweakGroup,
  VariationOption,
} from './configurableItem';
import type { MenuItemRow, MenuSnapshot, ModifierRow } from './menuSnapshot';
import { menuItemRow } from './menuViews';

/** Built once for each snapshot, and shared by all who ask. */
export const configurableItemsOf = oncePerRecord(buildConfigurableItems);

/** Joins the snapshot's rows into one record per item: when it is first asked for, as a large menu shows few at a time. */
export function buildConfigurableItems(snapshot: MenuSnapshot): ItemsById {
  const variationGroupsOf = variationGroupJoin(snapshot);
  const modifierGroups = sharedModifierGroups(snapshot);
  const modifierGroupsOf = modifierGroupJoin(snapshot, modifierGroups);
  const tweakGroupsOf = tweakGroupJoin(snapshot, modifierGroups);

  const itemOf = oncePerRecord((item: MenuItemRow): ConfigurableItem => {
    const variationGroups = variationGroupsOf(item);
    const prices = variationGroups.flatMap((group) => group.options.map((option) => option.priceMinor));
    return {
      id: item.id,
      title: item.title,
      basePriceMinor: prices.length > 0 ? Math.min(...prices) : item.price_cents,
      prepTimeMinutes: item.prep_time_minutes,
      stockQuantity: item.stock_quantity,
      variationGroups,
      modifierGroups: modifierGroupsOf(item),
      tweakGroups: tweakGroupsOf(item),
    };
  });
  return {
    get(id) {
      const row = menuItemRow(snapshot, id);
      return row && itemOf(row);
    },
  };
}

function variationGroupJoin(snapshot: MenuSnapshot) {
  const groups = indexById(snapshot.variationGroups);
  const offered = groupBy(snapshot.itemVariationGroups, (row) => row.item_id);
  const own = groupBy(snapshot.itemVariations, (row) => row.item_id);
  const shared = groupBy(byPosition(snapshot.variations), (row) => row.variation_group_id);
  const fixedPrices = groupBy(snapshot.itemVariationPrices, (row) => row.item_id);

  function optionsOf(item: MenuItemRow, groupId: string): VariationOption[] {
    const ownRows = own.get(item.id)?.filter((row) => row.variation_group_id === groupId);
    if (ownRows?.length) {
      return byPosition(ownRows).map((row) => ({
        id: row.id,
        sourceVariationId: row.source_variation_id,
        title: row.title,
        priceMinor: row.price_cents,
      }));
    }
    return (shared.get(groupId) ?? []).map((row) => ({
      id: row.id,
      sourceVariationId: row.id,
      title: row.title,
      priceMinor:
        fixedPrices.get(item.id)?.find((price) => price.variation_id === row.id)?.price_cents ??
        item.price_cents + row.price_adjustment_cents,
    }));
  }

  return (item: MenuItemRow): ConfigurableVariationGroup[] =>
    byPosition(offered.get(item.id)).flatMap((row) => {
      const group = groups.get(row.variation_group_id);
      return group ? { id: group.id, title: group.title, options: optionsOf(item, group.id) } : [];
    });
}

function plainOption(modifier: ModifierRow, assignmentId: string, group?: { id: string; title: string }) {
  const soldOut = modifier.tracks_inventory && (modifier.stock_quantity ?? 0) <= 0;
  return {
    assignmentId,
    modifierId: modifier.id,
    title: modifier.title,
    priceMinor: modifier.price_cents,
    sourceGroupId: group?.id ?? null,
    sourceGroupTitle: group?.title ?? null,
    sourceItemId: modifier.source_item_id,
    isBundleIncluded: false,
    isFree: false,
    status: soldOut || modifier.status === 'out_of_stock' ? 'out_of_stock' : 'active',
    variationPrices: {},
  } satisfies ModifierOption;
}

/** An included side is part of what the guest pays for, so it stays, and every line and ticket says what is missing. */
const soldOutDish = (title: string, isIncluded: boolean) =>
  isIncluded ? { title: `${title} (out of stock)` } : { status: 'out_of_stock' as const };

/** Each group is built once and shared by every item that prices none of its options differently. */
function sharedModifierGroups(snapshot: MenuSnapshot): Map<string, ConfigurableModifierGroup> {
  const modifiers = indexById(snapshot.modifiers);
  const placements = groupBy(snapshot.modifierGroupModifiers, (row) => row.modifier_group_id);
  const prices = groupBy(snapshot.modifierVariationPrices, (row) => row.modifier_id);

  return indexById(
    snapshot.modifierGroups.map((group) => ({
      id: group.id,
      title: group.title,
      subtitle: group.description,
      collapseModifiers: group.collapse_modifiers ?? false,
      disableVariations: group.disable_variations ?? false,
      isRequired: group.is_required,
      minSelections: group.min_selections,
      maxSelections: group.max_selections,
      isIncluded: group.is_included,
      allowMultiplePerModifier: group.allow_multiple_per_modifier ?? true,
      includeKeywordsInPrep: group.include_keywords_in_prep ?? true,
      options: byPosition(placements.get(group.id)).flatMap((row) => {
        const modifier = modifiers.get(row.modifier_id);
        if (!modifier || modifier.status === 'disabled') return [];
        const dish = modifier.source_item_id && menuItemRow(snapshot, modifier.source_item_id);
        return {
          ...plainOption(modifier, row.id, group),
          ...(dish && dish.status === 'out_of_stock' && soldOutDish(modifier.title, group.is_included)),
          isBundleIncluded: row.is_bundle_included,
          isFree: row.is_free,
          disableVariations: Boolean(group.disable_variations && (row.is_bundle_included || row.is_free)),
          variationPrices: Object.fromEntries(
            (prices.get(modifier.id) ?? []).map((price) => [price.variation_id, price.price_cents]),
          ),
        };
      }),
    })),
  );
}

function modifierGroupJoin(snapshot: MenuSnapshot, groups: Map<string, ConfigurableModifierGroup>) {
  const offered = groupBy(snapshot.itemModifierGroups, (row) => row.item_id);
  const ownVariations = indexById(snapshot.itemVariations);
  const ownPrices = groupBy(
    snapshot.itemVariationModifierPrices,
    (row) => ownVariations.get(row.item_variation_id)?.item_id,
  );

  return (item: MenuItemRow): ConfigurableModifierGroup[] => {
    const itemGroups = byPosition(offered.get(item.id)).flatMap(
      (row) => groups.get(row.modifier_group_id) ?? [],
    );
    const itemPrices = ownPrices.get(item.id);
    if (!itemPrices) return itemGroups;

    const pricesOf = groupBy(itemPrices, (row) => row.modifier_id);
    const withOwnPrices = (option: ModifierOption): ModifierOption => {
      const rows = pricesOf.get(option.modifierId);
      if (!rows) return option;
      const variationPrices = { ...option.variationPrices };
      for (const row of rows) variationPrices[row.item_variation_id] = row.price_cents;
      return { ...option, variationPrices };
    };
    return itemGroups.map((group) => ({ ...group, options: group.options.map(withOwnPrices) }));
  };
}

function tweakGroupJoin(snapshot: MenuSnapshot, modifierGroups: Map<string, ConfigurableModifierGroup>) {
  const modifiers = indexById(snapshot.modifiers);
  const keywords = groupBy(snapshot.tweaks, (row) => row.tweak_group_id);
  const members = groupBy(snapshot.tweakGroupModifiers, (row) => row.tweak_group_id);
  const parentRows = groupBy(snapshot.tweakGroupModifierGroups, (row) => row.tweak_group_id);

  function optionsOf(tweakGroupId: string): ModifierOption[] {
    const parents = byPosition(parentRows.get(tweakGroupId)).flatMap(
      (row) => modifierGroups.get(row.modifier_group_id) ?? [],
    );
    return byPosition(members.get(tweakGroupId)).flatMap((row) => {
      const modifier = modifiers.get(row.modifier_id);
      if (!modifier || modifier.status === 'disabled' || modifier.source_item_id) return [];
      const parent = parents.find((group) => group.options.some((o) => o.modifierId === modifier.id));
      return plainOption(modifier, `quick:${tweakGroupId}:${modifier.id}`, parent);
    });
  }

  const groups = indexById<TweakGroup>(
    snapshot.tweakGroups.map(({ id, title }) => ({
      id,
      title,
      keywords: byPosition(keywords.get(id)).map((row) => ({
        id: row.id,
        label: row.label,
        placement: row.placement,
        colorHex: row.color_hex,
        priceMinor: row.price_cents,
        pricingMode: row.pricing_mode,
      })),
      modifiers: optionsOf(id),
    })),
  );
  const offered = groupBy(snapshot.itemTweakGroups, (row) => row.item_id);

  return (item: MenuItemRow): TweakGroup[] =>
    byPosition(offered.get(item.id)).flatMap((row) => groups.get(row.tweak_group_id) ?? []);
}
