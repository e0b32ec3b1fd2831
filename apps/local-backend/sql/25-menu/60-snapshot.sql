-- A restaurant's rows of one menu table as a JSON list. The order is fixed, so equal positions never swap.
create function private.menu_rows(p_restaurant_id uuid, p_table regclass, p_order text default 'id')
returns jsonb
language plpgsql stable as $$
declare
  v_rows jsonb;
begin
  execute format(
    'select coalesce(jsonb_agg(to_jsonb(t) - ''restaurant_id'' order by %I), ''[]'')
       from %s t where restaurant_id = $1',
    p_order, p_table
  ) into v_rows using p_restaurant_id;
  return v_rows;
end $$;

-- The whole menu but its quick modifiers, which the app reads from their tables.
create function get_pos_menu_snapshot(p_restaurant_id uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  v_id alias for p_restaurant_id;
begin
  perform private.assert_access(v_id);
  return jsonb_build_object(
    'schemaVersion', 1,
    'syncedAt', private.now(v_id),
    'restaurant', (
      select jsonb_build_object(
        'id', id,
        'timezone', timezone,
        'tax_name', tax_name,
        'tax_abbreviation', tax_abbreviation,
        'standard_tax_rate', standard_tax_rate,
        'reduced_tax_rate', reduced_tax_rate,
        'tax_inclusive_pricing', tax_inclusive_pricing,
        'service_charge_pos', jsonb_build_object(
          'type', service_charge_type, 'rate', service_charge_rate, 'amount', service_charge_amount
        )
      )
      from restaurants where id = v_id
    ),

    'catalogues', private.menu_rows(v_id, 'catalogues'),
    'menus', private.menu_rows(v_id, 'menus'),
    'catalogueMenus', private.menu_rows(v_id, 'catalogue_menus'),
    'menuSchedules', private.menu_rows(v_id, 'menu_schedules'),

    'categories', private.menu_rows(v_id, 'categories'),
    'catalogueCategories', private.menu_rows(v_id, 'catalogue_categories', 'category_id'),
    'legacyMenuCategories', private.menu_rows(v_id, 'legacy_menu_categories', 'category_id'),
    'categoryItems', private.menu_rows(v_id, 'category_items', 'item_id'),
    'categorySubcategories', private.menu_rows(v_id, 'category_subcategories', 'subcategory_id'),
    'subcategoryItems', private.menu_rows(v_id, 'subcategory_items', 'item_id'),
    'items', private.menu_rows(v_id, 'items'),

    'variationGroups', private.menu_rows(v_id, 'variation_groups'),
    'variations', private.menu_rows(v_id, 'variations'),
    'itemVariationGroups', private.menu_rows(v_id, 'item_variation_groups', 'variation_group_id'),
    'itemVariations', private.menu_rows(v_id, 'item_variations'),
    'itemVariationPrices', private.menu_rows(v_id, 'item_variation_prices', 'variation_id'),

    'modifierGroups', private.menu_rows(v_id, 'modifier_groups'),
    'modifiers', private.menu_rows(v_id, 'modifiers'),
    'itemModifierGroups', private.menu_rows(v_id, 'item_modifier_groups', 'modifier_group_id'),
    'modifierGroupModifiers', private.menu_rows(v_id, 'modifier_group_modifiers'),
    'modifierVariationPrices', private.menu_rows(v_id, 'modifier_variation_prices', 'variation_id'),
    'itemVariationModifierPrices', private.menu_rows(v_id, 'item_variation_modifier_prices', 'modifier_id')
  );
end $$;
