do $$
declare
  v_table regclass;
begin
  foreach v_table in array array[
    'catalogues', 'menus', 'catalogue_menus', 'menu_schedules',
    'categories', 'catalogue_categories', 'legacy_menu_categories', 'subcategories', 'category_subcategories',
    'category_items', 'subcategory_items',
    'variation_groups', 'variations', 'item_variation_groups', 'item_variations', 'item_variation_prices',
    'modifier_groups', 'modifiers', 'modifier_group_modifiers', 'item_modifier_groups',
    'modifier_variation_prices', 'item_variation_modifier_prices',
    'tweak_groups', 'tweaks', 'tweak_group_modifiers', 'tweak_group_modifier_groups', 'item_tweak_groups'
  ]::regclass[] loop
    call private.secure_table(v_table);
    call private.revise_on_change(v_table, 'menu');
    execute format('create index on %s (restaurant_id)', v_table);
  end loop;
end $$;

call private.secure_table('items');
call private.publish_changes('items');
create index on items (restaurant_id);

-- Selling out reaches the tills live, so it is no reason to ask staff to refresh the menu.
create trigger revise_menu
  after insert or delete or update of
    title, price_cents, has_variable_pricing, tax_category, color_hex, pos_dark_bevel, pos_light_bevel,
    prep_time_minutes
  on items for each row execute function private.revise_topic('menu');
