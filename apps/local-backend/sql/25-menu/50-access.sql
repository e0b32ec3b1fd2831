do $$
declare
  v_table regclass;
begin
  foreach v_table in array array[
    'catalogues', 'menus', 'catalogue_menus', 'menu_schedules',
    'categories', 'catalogue_categories', 'legacy_menu_categories', 'subcategories', 'category_subcategories',
    'items', 'category_items', 'subcategory_items',
    'variation_groups', 'variations', 'item_variation_groups', 'item_variations', 'item_variation_prices',
    'modifier_groups', 'modifiers', 'modifier_group_modifiers', 'item_modifier_groups',
    'modifier_variation_prices', 'item_variation_modifier_prices',
    'tweak_groups', 'tweaks', 'tweak_group_modifiers', 'tweak_group_modifier_groups', 'item_tweak_groups'
  ]::regclass[] loop
    execute format('alter table %s add restaurant_id uuid not null references restaurants on delete cascade', v_table);
    execute format('create index on %s (restaurant_id)', v_table);
    call private.secure_table(v_table);
    if v_table <> 'items'::regclass then
      call private.revise_on_change(v_table, 'menu');
    end if;
  end loop;
end $$;

-- Selling out reaches the tills live, so it is no reason to ask staff to refresh the menu.
call private.publish_changes('items');
create trigger revise_menu
  after insert or delete or update of
    title, price_cents, has_variable_pricing, tax_category, color_hex, pos_dark_bevel, pos_light_bevel,
    prep_time_minutes
  on items for each row execute function private.revise_topic('menu');
