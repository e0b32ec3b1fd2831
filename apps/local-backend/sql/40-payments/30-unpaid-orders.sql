-- An order that the caller may see, locked until the end of the transaction.
create function private.lock_order_to_collect(p_order_id uuid) returns orders
language plpgsql as $$
declare
  v_order orders;
begin
  perform private.take_turn(restaurant_id) from orders
  where id = p_order_id and restaurant_id = any (private.restaurants_of(auth.uid()));
  select * into v_order from orders
  where id = p_order_id and restaurant_id = any (private.restaurants_of(auth.uid()))
  for no key update;
  if not found then
    raise exception 'This order could not be found.';
  end if;
  return v_order;
end $$;

-- The row for what a guest who ordered online owes at the counter, made here if the storefront left none.
create function private.collection_of(p_order orders) returns uuid
language plpgsql as $$
declare
  v_id uuid;
begin
  select id into v_id from payment_transactions where order_id = p_order.id and status = 'pending';
  if not found then
    insert into payment_transactions (restaurant_id, order_id, is_test, status, provider, payment_method, currency, amount)
    values (
      p_order.restaurant_id, p_order.id, p_order.is_test, 'pending', 'cash', 'cash', p_order.currency,
      p_order.customer_total_amount
    )
    returning id into v_id;
  end if;
  return v_id;
end $$;

create function get_pos_unpaid_checkout(p_order_id uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_order orders := private.lock_order_to_collect(p_order_id);
begin
  perform private.assert_payable(v_order);
  return jsonb_build_object('order', private.order_row(v_order)) || case
    when v_order.pos_tab_id is null then jsonb_build_object('collectionTransactionId', private.collection_of(v_order))
    else jsonb_build_object('tab', (select to_jsonb(tabs) from tabs where id = v_order.pos_tab_id))
  end;
end $$;

create function collect_storefront_pickup_payment(
  p_order_id uuid,
  p_transaction_id uuid,
  p_staff_id uuid,
  p_register_id uuid,
  p_expected_total integer,
  p_method text,
  p_cash_received bigint,
  p_tip bigint
) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_order orders := private.lock_order_to_collect(p_order_id);
  v_payment payment_transactions;
begin
  perform private.assert_staff(v_order.restaurant_id, p_staff_id, true);
  perform private.assert_register(p_register_id, v_order.restaurant_id);
  if v_order.pos_tab_id is not null
    or not exists (select from payment_transactions where id = p_transaction_id and order_id = p_order_id)
  then
    raise exception 'This order has no such payment to collect.';
  end if;
  -- Once it is paid the total holds the tip as well, and a repeat must still be answered.
  if v_order.payment_status = 'not_paid' and v_order.customer_total_amount is distinct from p_expected_total then
    raise exception 'The total of this order has changed. Reopen it before collecting the payment.';
  end if;
  v_payment := private.take_counter_payment(
    v_order, p_method, p_staff_id, p_register_id, v_order.is_test, p_cash_received, p_tip
  );
  return private.checkout_payment(v_payment);
end $$;
