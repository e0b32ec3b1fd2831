-- What the restaurant's website would write. Only the control "place-online-order" calls these.

create function private.add_online_lines(p_order orders, p_lines jsonb) returns void
language sql set search_path = public as $$
  insert into order_items (
    restaurant_id, order_id, source_item_id, position, title_snapshot, quantity, unit_price_amount,
    line_total_amount, configuration_snapshot
  )
  select distinct on (place)
    p_order.restaurant_id, p_order.id, items.id, place - 1, items.title, line.quantity, price_cents,
    price_cents * line.quantity,
    jsonb_build_object(
      'id', gen_random_uuid(), 'itemId', items.id, 'title', items.title, 'quantity', line.quantity,
      'unitPriceMinor', price_cents, 'totalMinor', price_cents * line.quantity,
      'variations', '[]'::jsonb, 'modifiers', '[]'::jsonb, 'tweaks', '[]'::jsonb,
      'note', line.note, 'expedited', line.urgent, 'prepTimeMinutes', prep_time_minutes
    )
  from jsonb_array_elements(p_lines) with ordinality as listed(entry, place)
  cross join jsonb_to_record(entry) as line(title text, quantity integer, note text, urgent boolean)
  join items on items.restaurant_id = p_order.restaurant_id and items.title = line.title
$$;

create function private.price_online_order(p_order orders) returns orders
language sql set search_path = public as $$
  with food as (
    select
      sum(line_total_amount) as subtotal,
      round(sum(line_total_amount * rate / (100 + case when p_order.tax_inclusive then rate else 0 end))) as tax
    from order_items
    join items on items.id = source_item_id
    join restaurants on restaurants.id = items.restaurant_id
    cross join lateral (
      select case tax_category when 'standard' then standard_tax_rate when 'reduced' then reduced_tax_rate else 0 end
    ) as taxed(rate)
    where order_id = p_order.id
  )
  update orders
  set food_subtotal_amount = subtotal,
      tax_amount = tax,
      customer_total_amount = subtotal + delivery_fee_amount + tip_amount + case when tax_inclusive then 0 else tax end
  from food
  where id = p_order.id
  returning orders
$$;

create function private.place_online_order(p_restaurant_id uuid, p_order jsonb) returns jsonb
language plpgsql set search_path = public as $$
declare
  v_paid boolean := p_order -> 'paid';
  v_is_delivery boolean := p_order ->> 'type' = 'delivery';
  v_number integer;
  v_order orders;
  v_transaction_id uuid;
begin
  perform private.take_turn(p_restaurant_id);
  perform private.assert_takes_online_orders(p_restaurant_id, p_order ->> 'type');
  v_number := private.next_tab_number(p_restaurant_id);
  insert into orders (
    restaurant_id, register_day_id, customer_id, is_test, order_number, daily_order_number, order_source,
    fulfillment_type, status, payment_status, scheduled_for, note, fulfillment_snapshot, customer_snapshot,
    currency, delivery_fee_amount, tip_amount, tax_abbreviation, tax_inclusive
  )
  select
    id, private.open_register_day_id(id), private.learn_customer(id, 'pickup', p_order), (p_order -> 'isTest')::boolean,
    private.next_order_number(id), v_number, 'storefront',
    p_order ->> 'type',
    case when v_paid then 'payment_confirmed' else 'pending' end,
    case when v_paid then 'payment_confirmed' else 'not_paid' end,
    (p_order ->> 'scheduledFor')::timestamptz,
    p_order ->> 'note',
    -- The paper names the order by this number, as its card does.
    jsonb_strip_nulls(jsonb_build_object(
      'tab_number', v_number, 'note', p_order -> 'note', 'pay_later', not v_paid
    )) || case
      when v_is_delivery then '{"address_line_1": "27 Amwell Street", "city": "London", "postal_code": "EC1R 1UN"}'
      else '{}'
    end::jsonb,
    jsonb_build_object('full_name', p_order -> 'name', 'phone_e164', p_order -> 'phone'),
    currency, case when v_is_delivery then 250 else 0 end, (p_order -> 'tip')::integer,
    tax_abbreviation, tax_inclusive_pricing
  from restaurants where id = p_restaurant_id
  returning * into v_order;

  perform private.add_online_lines(v_order, p_order -> 'items');
  v_order := private.price_online_order(v_order);

  -- An unpaid order has a pending payment, which collecting it completes.
  insert into payment_transactions (
    restaurant_id, order_id, is_test, currency, amount, tip_amount, status, provider
  ) values (
    p_restaurant_id, v_order.id, v_order.is_test, v_order.currency, v_order.customer_total_amount, v_order.tip_amount,
    'pending', 'pay_on_collection'
  )
  returning id into v_transaction_id;
  if v_paid then
    update payment_transactions
    set status = 'succeeded', provider = 'stripe', payment_method = 'card', card_brand = 'visa', card_last4 = '4242',
        provider_payment_id = 'pi_' || replace(id::text, '-', ''), captured_amount = amount,
        register_day_id = private.hold_open_register_day(p_restaurant_id)
    where id = v_transaction_id;
  end if;

  return jsonb_build_object(
    'orderId', v_order.id, 'transactionId', v_transaction_id, 'number', v_number,
    'orderNumber', v_order.order_number, 'total', v_order.customer_total_amount
  );
end $$;
