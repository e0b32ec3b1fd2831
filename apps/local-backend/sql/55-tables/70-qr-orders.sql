-- What the restaurant's QR ordering page would write. Only the control "order-by-qr" calls this.
create function private.place_qr_order(p_table_id uuid, p_guest_name text, p_titles text[], p_is_paid boolean)
returns jsonb
language plpgsql set search_path = public as $$
declare
  v_table restaurant_tables;
  v_restaurant restaurants;
  v_session table_sessions;
  v_tab tabs;
  v_order orders;
begin
  perform private.take_turn(restaurant_id) from restaurant_tables where id = p_table_id;
  update restaurant_tables set qr_ordering_enabled = true where id = p_table_id returning * into v_table;
  select * into v_restaurant from restaurants where id = v_table.restaurant_id;
  v_session := private.session_at(v_restaurant.id, p_table_id);
  if v_session.id is null then
    insert into table_sessions (restaurant_id, table_id) values (v_restaurant.id, p_table_id) returning * into v_session;
  end if;

  insert into tabs (restaurant_id, register_day_id, tab_number, currency, opened_by_staff_name, service_charge_removed)
  values (
    v_restaurant.id, private.open_register_day_id(v_restaurant.id), private.next_tab_number(v_restaurant.id),
    v_restaurant.currency, p_guest_name, true
  )
  returning * into v_tab;
  insert into tab_items (restaurant_id, tab_id, position, configuration)
  select distinct on (place) v_restaurant.id, v_tab.id, place - 1, jsonb_build_object(
    'id', gen_random_uuid(), 'itemId', items.id, 'title', items.title, 'quantity', 1, 'note', null,
    'unitPriceMinor', price_cents, 'totalMinor', price_cents
  ) || '{"variations": [], "modifiers": [], "tweaks": []}'
  from unnest(p_titles) with ordinality as wanted(title, place)
  join items on items.restaurant_id = v_restaurant.id and items.title = wanted.title;

  select sum((configuration ->> 'totalMinor')::integer) into v_tab.subtotal_amount from tab_items where tab_id = v_tab.id;
  v_tab.tax_amount := private.tab_tax(v_tab, v_restaurant);
  update tabs
  set subtotal_amount = v_tab.subtotal_amount,
      tax_amount = v_tab.tax_amount,
      total_amount = v_tab.subtotal_amount + case when v_restaurant.tax_inclusive_pricing then 0 else v_tab.tax_amount end
  where id = v_tab.id;

  insert into private.qr_table_guests (restaurant_id, session_id, tab_id, guest_name)
  values (v_restaurant.id, v_session.id, v_tab.id, p_guest_name);
  v_order := private.place_order(private.add_ticket(v_session, v_tab.id), null, false);
  update orders
  set order_source = 'storefront',
      customer_snapshot = jsonb_build_object('full_name', p_guest_name),
      fulfillment_snapshot = fulfillment_snapshot || jsonb_build_object('running_tab', not p_is_paid)
  where id = v_order.id;
  if p_is_paid then
    perform private.take_payment(v_order, 'link', null, null, v_order.is_test);
  end if;
  return jsonb_build_object('sessionId', v_session.id, 'orderId', v_order.id, 'table', v_table.name);
end $$;
