-- What staff can change of the menu from the till. The tables' triggers tell the other devices.

create function reorder_category_items(p_category_id uuid, p_item_ids uuid[]) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.assert_access((select restaurant_id from categories where id = p_category_id));
  -- Two devices saving at once each get a whole order, one after the other.
  perform from categories where id = p_category_id for no key update;
  -- An item that the caller did not know of yet goes behind those it names.
  update category_items
  set position = placed.position
  from (
    select item_id, row_number() over (order by array_position(p_item_ids, item_id) nulls last, position) - 1 as position
    from category_items where category_id = p_category_id
  ) placed
  where category_id = p_category_id
    and category_items.item_id = placed.item_id
    and category_items.position <> placed.position;
end $$;

create function update_pos_item_colors(p_restaurant_id uuid, p_items jsonb) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  update items
  set color_hex = sent."colorHex", pos_dark_bevel = sent."darkBevel", pos_light_bevel = sent."lightBevel"
  from jsonb_to_recordset(p_items) as sent(id uuid, "colorHex" text, "darkBevel" numeric, "lightBevel" numeric)
  where items.id = sent.id
    and items.restaurant_id = p_restaurant_id
    and (color_hex, pos_dark_bevel, pos_light_bevel) is distinct from (sent."colorHex", sent."darkBevel", sent."lightBevel");
end $$;

create function update_pos_item_availability(p_item_id uuid, p_restaurant_id uuid, p_status text) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  if not coalesce(p_status in ('active', 'out_of_stock'), false) then
    raise exception 'An item can only be marked in or out of stock.';
  end if;
  -- An item that the back office has switched off is not the till's to bring back.
  update items set status = p_status where id = p_item_id and restaurant_id = p_restaurant_id and status <> 'disabled';
  if not found then
    raise exception 'This item is no longer on the menu.';
  end if;
end $$;

-- The price of one of an item's own variations, or the item's price for a shared one, which other items keep.
create function private.set_variation_price(p_item items, p_variation_id uuid, p_price integer) returns void
language plpgsql as $$
begin
  update item_variations set price_cents = p_price where id = p_variation_id and item_id = p_item.id;
  if found then
    return;
  end if;
  insert into item_variation_prices (restaurant_id, item_id, variation_id, price_cents)
  select p_item.restaurant_id, p_item.id, variations.id, p_price
  from variations join item_variation_groups using (variation_group_id)
  where variations.id = p_variation_id and item_id = p_item.id
  on conflict (item_id, variation_id) do update set price_cents = excluded.price_cents;
  if not found then
    raise exception 'This item no longer has that variation.';
  end if;
end $$;

create function update_pos_item_details(
  p_restaurant_id uuid, p_item_id uuid, p_field text, p_value text, p_variation_id uuid default null
) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_item items;
  v_price integer;
begin
  perform private.assert_access(p_restaurant_id);
  select * into v_item from items where id = p_item_id and restaurant_id = p_restaurant_id for no key update;
  if not found then
    raise exception 'This item is no longer on the menu.';
  end if;

  if p_field = 'name' then
    if not coalesce(length(btrim(p_value)) between 1 and 160, false) then
      raise exception 'Enter an item name between 1 and 160 characters.';
    end if;
    update items set title = btrim(p_value) where id = p_item_id returning * into v_item;
  elsif p_field = 'price' and p_value ~ '^[0-9]{1,10}$' then
    v_price := p_value::integer;
    if p_variation_id is null then
      update items set price_cents = v_price where id = p_item_id returning * into v_item;
    else
      perform private.set_variation_price(v_item, p_variation_id, v_price);
    end if;
  else
    raise exception 'Enter a valid price with up to two decimal places.';
  end if;

  return jsonb_build_object(
    'id', v_item.id,
    'title', v_item.title,
    'price_cents', v_item.price_cents,
    'variation_id', p_variation_id,
    'variation_price_cents', case when p_variation_id is not null then v_price end
  );
end $$;
