-- The money collected on a register day. What guests paid online while the restaurant was closed belongs to the
-- day that follows, so every payment is in exactly one day's report. A closeout that is cancelled gives its day
-- back what was paid during the count.
create function private.payments_of_day(p_day pos_register_days) returns setof payment_transactions
language sql stable as $$
  select * from payment_transactions
  where restaurant_id = p_day.restaurant_id and type = 'payment'
    and status in ('succeeded', 'partially_refunded', 'refunded')
    and (
      register_day_id = p_day.id
      or register_day_id is null and created_at < coalesce(p_day.closed_at, 'infinity') and created_at >= (
        select coalesce(max(earlier.closed_at), '-infinity') from pos_register_days earlier
        where earlier.restaurant_id = p_day.restaurant_id and earlier.opened_at < p_day.opened_at
      )
    )
$$;
create index on payment_transactions (restaurant_id, created_at) where register_day_id is null;

-- What is the same in every kind of report: the day's takings as they stand now.
create function private.report_figures(p_day pos_register_days, p_is_test boolean) returns jsonb
language sql stable set search_path = public set jit = off as $$
  with taken as (
    select
      case when payment.payment_method = 'cash' or provider = 'cash' then 'cash' else 'card' end as tender,
      order_source, fulfillment_type, payment.created_at, captured_amount, refunded_amount, fee_amount,
      payment.tip_amount,
      round(restaurant_service_fee_amount * share) as surcharge,
      round(delivery_fee_amount * share) as delivery,
      round(discount_amount * share) as discount
    from private.payments_of_day(p_day) payment
    join orders on orders.id = payment.order_id
    -- An order that is paid in parts shares its extras out among them.
    cross join lateral (
      select coalesce(
        (captured_amount - payment.tip_amount)::numeric / nullif(customer_total_amount - orders.tip_amount, 0), 1
      )
    ) as part(share)
    where payment.is_test = p_is_test
  ), by_tender as (
    select
      tender,
      count(captured_amount) as payment_count,
      coalesce(sum(captured_amount), 0) as sales_minor,
      coalesce(sum(captured_amount - tip_amount - surcharge - delivery), 0) as food_minor,
      coalesce(sum(surcharge), 0) as surcharges_minor,
      coalesce(sum(tip_amount), 0) as tips_minor,
      coalesce(sum(delivery), 0) as delivery_minor,
      coalesce(sum(refunded_amount), 0) as refunds_minor,
      coalesce(sum(discount), 0) as discounts_minor
    from (values ('card'), ('cash')) as tenders(tender)
    left join taken using (tender)
    group by tender
  ), by_channel as (
    select
      order_source as channel,
      fulfillment_type as order_type,
      count(*) as payment_count,
      coalesce(sum(captured_amount) filter (where tender = 'card'), 0) as card_minor,
      coalesce(sum(captured_amount) filter (where tender = 'cash'), 0) as cash_minor
    from taken
    group by 1, 2
  ), overall as (
    select
      least(p_day.opened_at, min(created_at)) as period_start,
      count(*) as payment_count,
      coalesce(sum(captured_amount), 0) as gross_sales_minor,
      coalesce(sum(tip_amount), 0) as tips_minor,
      coalesce(sum(delivery), 0) as delivery_minor,
      coalesce(sum(fee_amount), 0) as gross_fees_minor,
      coalesce(sum(fee_amount - surcharge), 0) as net_fees_minor,
      round(100 * sum(fee_amount - surcharge) / nullif(sum(captured_amount) filter (where tender = 'card'), 0), 2)
        as net_fee_percent
    from taken
  )
  select
    to_jsonb(overall)
    -- As "card_sales_minor", "cash_sales_minor" and so on.
    || (select jsonb_object_agg(tender || '_' || key, value) from by_tender, jsonb_each(to_jsonb(by_tender) - 'tender'))
    || jsonb_build_object(
      'channel_breakdown', (select coalesce(jsonb_agg(by_channel order by channel, order_type), '[]') from by_channel),
      'restaurant_name', name,
      'currency', currency,
      'timezone', timezone,
      'business_date', (p_day.opened_at at time zone timezone)::date,
      'as_of', private.now(id)
    )
  from overall, restaurants
  where restaurants.id = p_day.restaurant_id
$$;
