-- Money on its way back through the card provider. It counts as refunded once the provider confirms it.
create table private.refunds (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  payment_id uuid not null references payment_transactions on delete cascade,
  request_id text not null,
  amount integer not null check (amount > 0),
  reason text not null default 'requested_by_customer',
  status text not null default 'submitted' check (status in ('submitted', 'succeeded', 'failed')),
  failure_message text not null default '',
  -- The day whose report has it, once that has closed.
  register_day_id uuid references pos_register_days,
  unique (payment_id, request_id)
);
create index on private.refunds (restaurant_id);
call private.stamp_times('private.refunds');

-- Amounts are stored in hundredths whatever the currency, but the provider counts in each currency's own minor unit.
-- The app's `paymentCurrencyDigits` has the same lists.
create function private.hundredths_per_minor_unit(p_currency text) returns numeric
language sql immutable as $$
  select case
    when p_currency in (
      'BIF', 'CLP', 'DJF', 'GNF', 'JPY', 'KMF', 'KRW', 'MGA', 'PYG', 'RWF', 'VND', 'VUV', 'XAF', 'XOF', 'XPF'
    ) then 100
    when p_currency in ('BHD', 'JOD', 'KWD', 'OMR', 'TND') then 0.1
    else 1
  end
$$;

create function private.in_minor_units(p_hundredths integer, p_currency text) returns bigint
language sql immutable as $$
  select round(p_hundredths / private.hundredths_per_minor_unit(p_currency))
$$;

-- The id that a payment's next refund must carry. It changes only when a refund is made, so two devices that
-- looked at the same balance cannot both act on it.
create function private.next_refund_request_id(p_payment_id uuid) returns text
language sql stable as $$
  select md5(p_payment_id || ':' || count(*))::uuid::text from private.refunds where payment_id = p_payment_id
$$;

-- Refunds in flight are already spoken for.
create function private.refundable_amount(p_payment payment_transactions) returns integer
language sql stable as $$
  select (p_payment.captured_amount - p_payment.refunded_amount - coalesce(sum(amount), 0))::integer
  from private.refunds
  where payment_id = p_payment.id and status = 'submitted'
$$;

create function private.adjustment_payment(p_payment payment_transactions) returns jsonb
language sql stable as $$
  select jsonb_build_object(
    'id', p_payment.id,
    'payment_transaction_id', p_payment.id,
    'currency', p_payment.currency,
    'gross_amount', private.in_minor_units(p_payment.amount, p_payment.currency),
    'refunded_amount', private.in_minor_units(p_payment.refunded_amount, p_payment.currency),
    'remaining', private.in_minor_units(private.refundable_amount(p_payment), p_payment.currency),
    'status', case
      when p_payment.refunded_amount = 0 then p_payment.status
      when p_payment.refunded_amount < p_payment.amount then 'partially_refunded'
      else 'refunded'
    end,
    'dispute_status', p_payment.dispute_status,
    'refundRequestId', private.next_refund_request_id(p_payment.id),
    'refunds', coalesce(
      jsonb_agg(
        jsonb_build_object(
          'id', id, 'amount', private.in_minor_units(amount, p_payment.currency), 'status', status,
          'failure_message', failure_message
        )
        order by created_at
      ),
      '[]'
    )
  )
  from private.refunds
  where payment_id = p_payment.id
$$;

create function private.payment_adjustments(p_order_id uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
begin
  perform private.assert_access((select restaurant_id from orders where id = p_order_id));
  return jsonb_build_object(
    'canRefund', not private.is_delegate(),
    'payments', (
      select coalesce(jsonb_agg(private.adjustment_payment(payment) order by created_at, id), '[]')
      from payment_transactions payment
      where order_id = p_order_id and provider = 'stripe'
    )
  );
end $$;

-- The app takes any refusal to mean that no money moved, so a repeat is recognised before anything is refused.
create function private.request_refund(
  p_order_id uuid, p_payment_id uuid, p_request_id text, p_amount bigint, p_reason text
) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_payment payment_transactions;
  v_refund private.refunds;
  v_left integer;
  v_hundredths numeric;
begin
  perform private.assert_access((select restaurant_id from orders where id = p_order_id));
  select * into v_payment from payment_transactions
  where id = p_payment_id and order_id = p_order_id and provider = 'stripe'
  for no key update;
  if not found then
    raise exception 'This order has no such card payment.' using errcode = 'PT404';
  end if;

  select * into v_refund from private.refunds
  where payment_id = p_payment_id and request_id = p_request_id and reason = p_reason
    and private.in_minor_units(amount, v_payment.currency) = p_amount;
  if found then
    return jsonb_build_object('id', v_refund.id, 'status', v_refund.status);
  end if;

  v_left := private.refundable_amount(v_payment);
  -- All that is offered takes with it any hundredths that the currency has no coin for.
  v_hundredths := case
    when p_amount = private.in_minor_units(v_left, v_payment.currency) then v_left
    else p_amount * private.hundredths_per_minor_unit(v_payment.currency)
  end;
  if private.is_delegate() then
    raise exception 'An authorized owner is required to issue refunds.' using errcode = 'PT403';
  elsif p_request_id <> private.next_refund_request_id(p_payment_id) then
    raise exception 'Another refund has just been made for this payment. Check what is still available.'
      using errcode = 'PT409';
  elsif v_payment.dispute_status in ('under_review', 'lost') then
    raise exception 'This payment is disputed and cannot be refunded.' using errcode = 'PT409';
  elsif v_hundredths > v_left then
    raise exception 'This is more than is left to refund.' using errcode = 'PT409';
  elsif v_hundredths <> round(v_hundredths) then
    raise exception 'Enter an amount with up to two decimal places.';
  end if;

  insert into private.refunds (restaurant_id, payment_id, request_id, amount, reason)
  values (v_payment.restaurant_id, p_payment_id, p_request_id, v_hundredths, p_reason)
  returning * into v_refund;
  return jsonb_build_object('id', v_refund.id, 'status', v_refund.status);
end $$;

-- The provider's verdict on every refund in flight: a failure has a message. Answers how many there were.
create function private.finish_refunds(p_restaurant_id uuid, p_failure_message text default null) returns integer
language sql set search_path = public as $$
  with finished as (
    update private.refunds
    set status = case when p_failure_message is null then 'succeeded' else 'failed' end,
        failure_message = coalesce(p_failure_message, '')
    where restaurant_id = p_restaurant_id and status = 'submitted'
    returning payment_id, amount, status
  ), paid_back as (
    update payment_transactions
    set refunded_amount = refunded_amount + settled.amount
    from (select payment_id, sum(amount) as amount from finished where status = 'succeeded' group by 1) settled
    where id = settled.payment_id
  )
  select count(*)::integer from finished
$$;
