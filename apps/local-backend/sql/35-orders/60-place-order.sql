-- A till names the total on its screen in a header, and nothing else is charged.
create function private.assert_total_shown(p_total integer) returns void
language plpgsql stable as $$
begin
  if private.request_header('x-pos-shown-total')::bigint <> p_total then
    raise exception 'The total of this order has changed. Reopen it to see the new total.';
  end if;
end $$;

-- Unique within the restaurant, for receipts and searches.
create function private.next_order_number(p_restaurant_id uuid) returns text
language sql as $$
  select (1000 + private.next_number(p_restaurant_id, 'order'))::text
$$;

create function private.assert_has_lines(p_tab tabs) returns void
language plpgsql stable as $$
begin
  if not exists (select from tab_items where tab_id = p_tab.id) then
    raise exception 'Add at least one item to this order first.';
  end if;
end $$;

create function private.delivery_fee(p_tab tabs) returns integer
language sql immutable as $$
  select case
    when p_tab.fulfillment_type = 'delivery' and not p_tab.delivery_fee_removed
    then coalesce((p_tab.delivery_details ->> 'deliveryFeeMinor')::integer, 0)
    else 0
  end
$$;

-- The tab's title with its course, as the kitchen reads it: "T4 Mains #2".
create function private.ticket_title(p_tab tabs) returns text
language sql immutable as $$
  select regexp_replace(private.tab_title(p_tab), ' (#\d+)$', concat(' ' || p_tab.fire_course, ' \1'))
$$;

-- Turns a locked, open tab into an unpaid kitchen order and closes it. Firing, paying and paying later all end here.
create function private.place_order(p_tab tabs, p_staff_id uuid, p_is_test boolean) returns orders
language plpgsql as $$
declare
  v_restaurant restaurants;
  v_order orders;
  v_details jsonb := p_tab.delivery_details;
  -- Also when it is paid before its timer runs out.
  v_rush boolean := (select rush from private.ticket_fires where tab_id = p_tab.id);
begin
  perform private.assert_has_lines(p_tab);
  select * into v_restaurant from restaurants where id = p_tab.restaurant_id;

  insert into orders (
    restaurant_id, register_day_id, pos_tab_id, table_session_id, customer_id, is_test,
    order_number, daily_order_number, session_ticket_number, fulfillment_type, scheduled_for, note,
    fulfillment_snapshot, customer_snapshot,
    currency, food_subtotal_amount, discount_amount, delivery_fee_amount, restaurant_service_fee_amount,
    tax_amount, tax_abbreviation, tax_inclusive, customer_total_amount
  ) values (
    p_tab.restaurant_id, coalesce(private.open_register_day_id(p_tab.restaurant_id), p_tab.register_day_id),
    p_tab.id, p_tab.table_session_id, p_tab.customer_id, p_is_test,
    private.next_order_number(p_tab.restaurant_id), p_tab.tab_number, p_tab.session_ticket_number,
    p_tab.fulfillment_type,
    -- Paid ahead of its timer, it is in the kitchen long before anyone wants it.
    case when p_tab.fire_scheduled_at > private.now(p_tab.restaurant_id) then p_tab.fire_scheduled_at end,
    nullif(p_tab.note, ''),
    jsonb_strip_nulls(jsonb_build_object(
      'ticket_title', private.ticket_title(p_tab),
      'tab_number', p_tab.tab_number,
      'note', nullif(p_tab.note, ''),
      'course', p_tab.fire_course,
      'pay_later', true,
      'address_line_1', nullif(v_details ->> 'address', ''),
      'instructions', nullif(v_details ->> 'instructions', '')
    )),
    jsonb_strip_nulls(jsonb_build_object('full_name', v_details ->> 'name', 'phone_e164', v_details ->> 'phone')),
    p_tab.currency,
    -- As on the receipt: the subtotal after every discount, and the tab's and the lines' discounts together.
    p_tab.subtotal_amount - p_tab.discount_amount,
    p_tab.discount_amount + (
      select coalesce(sum((configuration #>> '{discount,amountMinor}')::integer), 0) from tab_items where tab_id = p_tab.id
    ),
    private.delivery_fee(p_tab),
    p_tab.service_charge_amount,
    p_tab.tax_amount, v_restaurant.tax_abbreviation, v_restaurant.tax_inclusive_pricing, p_tab.total_amount
  )
  returning * into v_order;

  insert into order_items (
    restaurant_id, order_id, source_item_id, position, title_snapshot, quantity, unit_price_amount,
    line_total_amount, configuration_snapshot
  )
  select
    p_tab.restaurant_id, v_order.id, items.id, tab_items.position, line.title, line.quantity, line."unitPriceMinor",
    line."totalMinor",
    configuration || jsonb_strip_nulls(
      jsonb_build_object('prepTimeMinutes', items.prep_time_minutes, 'expedited', nullif(v_rush, false))
    )
  from tab_items
  cross join jsonb_to_record(configuration)
    as line("itemId" text, title text, quantity integer, "unitPriceMinor" integer, "totalMinor" integer)
  left join items on items.restaurant_id = p_tab.restaurant_id and items.id::text = line."itemId"
  where tab_id = p_tab.id;

  perform private.end_tab(p_tab.id, 'closed', p_staff_id);
  perform private.note_missing_printer(v_order);
  return v_order;
end $$;
