-- The payments of a tab within a period. A refunded payment is dated by its refunds, so that one given back today
-- is among today's refunds. A failed refund does not count: its row would show the payment's own "Succeeded". A disputed
-- one is dated by its last change, for disputes come days later.
-- Plain SQL, so that the planner sees through it.
create function private.payments_of_tab(
  p_restaurant_id uuid, p_is_test boolean, p_tab text, p_from timestamptz default null, p_to timestamptz default null
) returns setof private.listed_payments
language sql stable as $$
  select * from private.listed_payments
  where restaurant_id = p_restaurant_id and is_test = p_is_test
    and (p_tab <> 'disputes' or dispute_status is not null)
    and case p_tab
      when 'refunds' then id in (
        select payment_id from private.refunds
        where restaurant_id = p_restaurant_id and status <> 'failed'
          and (p_from is null or created_at >= p_from) and (p_to is null or created_at < p_to)
      )
      when 'disputes' then (p_from is null or updated_at >= p_from) and (p_to is null or updated_at < p_to)
      else (p_from is null or created_at >= p_from) and (p_to is null or created_at < p_to)
    end
$$;

-- Orders by their number, their number of the day ("#12"), their title without its course ("T4 #2"), or the customer's
-- name or phone, however it is written.
create function private.orders_matching(p_restaurant_id uuid, p_search text) returns setof uuid
language sql stable as $$
  select id from orders
  where restaurant_id = p_restaurant_id
    and (
      strpos(order_number, p_search) > 0
      or daily_order_number = substring(p_search from '^#?(\d{1,9})$')::integer
      or strpos(
        lower(concat_ws(
          ' ',
          replace(fulfillment_snapshot ->> 'ticket_title', concat(' ' || (fulfillment_snapshot ->> 'course')), ''),
          customer_snapshot ->> 'full_name'
        )),
        lower(p_search)
      ) > 0
      or strpos(
        customer_snapshot ->> 'phone_e164',
        substring(translate(replace(p_search, '(0)', ''), '+()-./ ', '') from '^0*(\d{5,})$')
      ) > 0
    )
$$;

create function private.transaction_sort_key(p_column text) returns text
language sql immutable as $$
  select case p_column
    when 'dailyOrder' then 'orders.daily_order_number'
    when 'amount' then 'payment.amount'
    when 'reference' then 'payment.reference collate "C"'
    -- Padded, so that 999 comes before 1000.
    when 'orderNumber' then 'lpad(orders.order_number, 24, ''0'') collate "C"'
    when 'status' then 'payment.display_status collate "C"'
    when 'paymentMethod' then 'payment.method collate "C"'
    when 'refundedAmount' then 'payment.refunded_amount'
    else 'payment.created_at'
  end
$$;

-- A page beyond the last is answered with the last. Rows that sort alike come newest first.
create function private.list_transactions(
  p_restaurant_id uuid,
  p_is_test boolean,
  p_tab text,
  p_page integer,
  p_search text,
  p_sort text,
  p_descending boolean,
  p_statuses text[],
  p_methods text[],
  p_from timestamptz default null,
  p_to timestamptz default null
) returns jsonb
language plpgsql stable security definer
set search_path = public set plan_cache_mode = force_custom_plan set work_mem = '32MB' set jit = off as $$
declare
  c_page_size constant integer := 20;
  v_page jsonb;
begin
  perform private.assert_access(p_restaurant_id);
  execute format(
    $query$
     with matching as (
       select payment.id, payment.created_at, %s as sort_key
       from private.payments_of_tab($1, $2, $3, $4, $5) payment
       left join orders on orders.id = payment.order_id
       where (cardinality($6) = 0 or display_status = any ($6))
         and (cardinality($7) = 0 or method = any ($7))
         and (
           $8 = ''
           or starts_with(provider_payment_id, $8)
           or starts_with(payment.id::text, lower($8))
           or card_last4 = $8
           or payment.order_id in (select * from private.orders_matching($1, $8))
         )
     ), counted as (
       select count(*) as total, least($9, greatest(count(*) - 1, 0) / $10) as page from matching
     )
     select to_jsonb(counted) || jsonb_build_object('rows', array(
       select private.transaction_row(id) from (
         select id from matching order by sort_key %s nulls last, created_at desc, id
         limit $10 offset (select page * $10 from counted)
       ) shown
     ))
     from counted
    $query$,
    private.transaction_sort_key(p_sort), case when p_descending then 'desc' else 'asc' end
  )
  into v_page
  using p_restaurant_id, p_is_test, p_tab, p_from, p_to, p_statuses, p_methods, btrim(p_search), p_page, c_page_size;

  return v_page || (
    select jsonb_build_object(
      'testMode', p_is_test,
      'statuses', coalesce(jsonb_agg(distinct display_status), '[]'),
      'paymentMethods', coalesce(jsonb_agg(distinct method), '[]')
    )
    from (select distinct display_status, method from private.payments_of_tab(p_restaurant_id, p_is_test, p_tab)) offered
  );
end $$;
