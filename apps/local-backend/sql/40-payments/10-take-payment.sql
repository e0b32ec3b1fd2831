-- The order that a tab has become, locked; all null while the tab is a draft. Lock the tab first.
create function private.order_of_tab(p_tab tabs) returns orders
language sql as $$
  select * from orders
  where pos_tab_id = p_tab.id and p_tab.status = 'closed' and not fulfillment_snapshot ? 'unfired_at'
  order by placed_at desc
  limit 1
  for no key update
$$;

-- The payment that settled an order, even if it has been refunded since; all null while there is none.
create function private.payment_of_order(p_order_id uuid) returns payment_transactions
language sql stable as $$
  select * from payment_transactions
  where order_id = p_order_id and status = 'succeeded'
$$;

create function private.assert_payable(p_order orders) returns void
language plpgsql stable as $$
begin
  if p_order.id is null or private.is_called_off(p_order.status) then
    raise exception 'This order has been cancelled and cannot be paid.';
  end if;
  if p_order.payment_status <> 'not_paid' then
    raise exception 'This order has already been paid.';
  end if;
end $$;

-- Every payment is taken here: one for the whole of a locked, unpaid order, by "cash", "card" (on an external
-- reader) or "link". The tip is added to the order's total and to the payment's amount, and comes out of the change.
-- What is paid in live mode is real money, even for an order that a device in test mode has sent off.
create function private.take_payment(
  p_order orders,
  p_method text,
  p_staff_id uuid,
  p_register_id uuid,
  p_is_test boolean,
  p_cash_received bigint default null,
  p_tip bigint default 0
) returns payment_transactions
language plpgsql as $$
declare
  v_day_id uuid := private.hold_open_register_day(p_order.restaurant_id);
  v_tip bigint := coalesce(p_tip, 0);
  v_amount bigint := p_order.customer_total_amount + v_tip;
  v_is_cash boolean := p_method = 'cash';
  v_is_link boolean := p_method = 'link';
  v_reference text := replace(gen_random_uuid()::text, '-', '');
  v_id uuid;
  v_payment payment_transactions;
begin
  perform private.assert_payable(p_order);
  if p_method is null or p_method not in ('cash', 'card', 'link') then
    raise exception 'Choose cash or card.';
  elsif v_day_id is null and not v_is_link then
    raise exception 'Lock this register and open a new day before taking a payment.';
  elsif v_tip < 0 then
    raise exception 'The tip cannot be negative.';
  elsif v_is_cash and coalesce(p_cash_received, 0) < p_order.customer_total_amount then
    raise exception 'The cash received is less than the total.';
  elsif greatest(v_amount, p_cash_received) > 2000000000 then
    raise exception 'This amount is too large. Check the cash received and the tip.';
  end if;

  -- An order placed online already has a row for what is due at the counter, whose id the payment takes over.
  delete from payment_transactions where order_id = p_order.id and status = 'pending' returning id into v_id;

  insert into payment_transactions (
    id, restaurant_id, order_id, register_day_id, register_id, staff_id, device_id, is_test,
    provider, payment_method, provider_payment_id, provider_charge_id, card_brand, card_last4,
    currency, amount, captured_amount, tip_amount, cash_received_amount, change_given_amount
  ) values (
    coalesce(v_id, gen_random_uuid()), p_order.restaurant_id, p_order.id, v_day_id, p_register_id, p_staff_id,
    private.device_id(), p_order.is_test and p_is_test,
    case p_method when 'cash' then 'cash' when 'card' then 'external_card' else 'stripe' end,
    case when v_is_cash then 'cash' else 'card' end,
    case when v_is_link then 'payment_' || v_reference end,
    case when v_is_link then 'charge_' || v_reference end,
    case when v_is_link then 'visa' end,
    case when v_is_link then '0000' end,
    p_order.currency, v_amount, v_amount, p_order.tip_amount + v_tip,
    case when v_is_cash then coalesce(p_cash_received, 0) end,
    case when v_is_cash then greatest(p_cash_received - v_amount, 0) end
  )
  returning * into v_payment;

  update orders
  set payment_status = 'payment_confirmed', tip_amount = v_payment.tip_amount, customer_total_amount = v_amount
  where id = p_order.id;
  return v_payment;
end $$;

-- What staff who are refused a payment read of a card that they may have charged by then.
create function private.if_charged(p_method text) returns text
language sql immutable as $$
  select case when p_method = 'card' then ' If the card was charged, refund it.' else '' end
$$;

-- Staff press again after a time-out, and get the payment that they made. Anyone else must not be told that the
-- money in their hand has been recorded.
create function private.take_counter_payment(
  p_order orders, p_method text, p_staff_id uuid, p_register_id uuid, p_is_test boolean,
  p_cash_received bigint, p_tip bigint
) returns payment_transactions
language plpgsql as $$
declare
  v_earlier payment_transactions := private.payment_of_order(p_order.id);
  v_earlier_method text := case v_earlier.provider when 'cash' then 'cash' when 'external_card' then 'card' end;
begin
  if p_method = 'link' then
    raise exception 'Choose cash or card.';
  elsif v_earlier.id is null then
    return private.take_payment(p_order, p_method, p_staff_id, p_register_id, p_is_test, p_cash_received, p_tip);
  elsif v_earlier_method is null then
    raise exception 'The customer has already paid for this order online.%', private.if_charged(p_method);
  elsif v_earlier.device_id is distinct from private.device_id() then
    raise exception 'This order has already been paid at another register.%', private.if_charged(p_method);
  elsif v_earlier_method <> p_method then
    raise exception 'This order has already been paid by %. Choose % again to see its confirmation.%',
      v_earlier_method, initcap(v_earlier_method), private.if_charged(p_method);
  end if;
  return v_earlier;
end $$;

create type checkout_result as (
  order_id uuid,
  order_number text,
  transaction_id uuid,
  currency text,
  charge_amount integer,
  cash_received_amount integer,
  change_given_amount integer,
  tip_amount integer,
  tax_amount integer,
  discount_amount integer,
  service_charge_amount integer,
  total_amount integer,
  completed_at timestamptz,
  staff_name text
);

-- An order as it stands, with its payment if it has one. The charge is the total without the tip.
create function private.checkout_result(p_order_id uuid) returns checkout_result
language sql stable as $$
  select
    orders.id, order_number, payment.id, orders.currency, customer_total_amount - orders.tip_amount,
    payment.cash_received_amount, payment.change_given_amount, orders.tip_amount, orders.tax_amount,
    orders.discount_amount, restaurant_service_fee_amount, customer_total_amount,
    coalesce(payment.created_at, placed_at), coalesce(staff.full_name, '')
  from orders
  cross join private.payment_of_order(orders.id) payment
  left join tabs on tabs.id = orders.pos_tab_id
  left join staff on staff.id = coalesce(payment.staff_id, tabs.closed_by_staff_id)
  where orders.id = p_order_id
$$;

-- The same in the app's own field names.
create function private.checkout_payment(p_payment payment_transactions) returns jsonb
language sql stable as $$
  select jsonb_build_object(
    'orderId', order_id,
    'orderNumber', order_number,
    'transactionId', transaction_id,
    'currency', currency,
    'chargeAmountMinor', charge_amount,
    'cashReceivedAmountMinor', coalesce(cash_received_amount, 0),
    'changeGivenAmountMinor', coalesce(change_given_amount, 0),
    'tipAmountMinor', tip_amount,
    'taxAmountMinor', tax_amount,
    'discountAmountMinor', discount_amount,
    'serviceChargeAmountMinor', service_charge_amount,
    'totalAmountMinor', total_amount,
    'completedAt', completed_at,
    'staffName', staff_name,
    'paymentMethod', case p_payment.provider when 'cash' then 'Cash' when 'external_card' then 'Card (external)' else 'Card' end,
    'feeAmountMinor', p_payment.fee_amount
  )
  from private.checkout_result(p_payment.order_id)
$$;
