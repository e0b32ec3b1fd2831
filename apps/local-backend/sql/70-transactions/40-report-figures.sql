-- Every payment and every refund is in exactly one day's report. What has no day yet (a payment made online while
-- the restaurant was closed, a refund that the provider has confirmed) counts with the open day, which takes it for
-- good when it closes.
create function private.payments_of_day(p_day pos_register_days) returns setof payment_transactions
language sql stable as $$
  select * from payment_transactions
  where restaurant_id = p_day.restaurant_id and status = 'succeeded'
    and (register_day_id = p_day.id or register_day_id is null and p_day.status = 'open')
$$;
create index on payment_transactions (restaurant_id) where register_day_id is null;

create function private.refunds_of_day(p_day pos_register_days) returns setof private.refunds
language sql stable as $$
  select * from private.refunds
  where restaurant_id = p_day.restaurant_id and status = 'succeeded'
    and (register_day_id = p_day.id or register_day_id is null and p_day.status = 'open')
$$;

create function private.close_books() returns trigger
language plpgsql set search_path = public as $$
begin
  -- Refunds first, as the provider's verdict takes them.
  update private.refunds set register_day_id = old.id
  where register_day_id is null and id in (select id from private.refunds_of_day(old));
  update payment_transactions set register_day_id = old.id
  where register_day_id is null and id in (select id from private.payments_of_day(old));
  return null;
end $$;

create trigger close_books after update of status on pos_register_days
  for each row when (old.status = 'open' and new.status = 'closed') execute function private.close_books();

create function private.tender_of(p_payment payment_transactions) returns text
language sql immutable as $$
  select case when p_payment.payment_method = 'cash' or p_payment.provider = 'cash' then 'cash' else 'card' end
$$;

-- What is the same in every kind of report: the day's takings as they stand now.
create function private.report_figures(p_day pos_register_days, p_is_test boolean) returns jsonb
language sql stable set search_path = public set jit = off as $$
  with taken as (
    select
      private.tender_of(payment) as tender,
      order_source, fulfillment_type, payment.created_at, captured_amount, fee_amount,
      payment.tip_amount,
      restaurant_service_fee_amount as surcharge,
      delivery_fee_amount as delivery,
      discount_amount as discount
    from private.payments_of_day(p_day) payment
    join orders on orders.id = payment.order_id
    where payment.is_test = p_is_test
  ), given_back as (
    select private.tender_of(payment) as tender, refund.amount
    from private.refunds_of_day(p_day) refund
    join payment_transactions payment on payment.id = refund.payment_id
    where payment.is_test = p_is_test
  ), by_tender as (
    select
      tenders.tender,
      count(captured_amount) as payment_count,
      coalesce(sum(captured_amount), 0) as sales_minor,
      coalesce(sum(captured_amount - tip_amount - surcharge - delivery), 0) as food_minor,
      coalesce(sum(surcharge), 0) as surcharges_minor,
      coalesce(sum(tip_amount), 0) as tips_minor,
      coalesce(sum(delivery), 0) as delivery_minor,
      (select coalesce(sum(amount), 0) from given_back where given_back.tender = tenders.tender) as refunds_minor,
      coalesce(sum(discount), 0) as discounts_minor
    from (values ('card'), ('cash')) as tenders(tender)
    left join taken using (tender)
    group by tenders.tender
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
      round(100.0 * sum(fee_amount - surcharge) / nullif(sum(captured_amount) filter (where tender = 'card'), 0), 2)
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
      -- That of the first sale at a till, for whoever unlocks one after closing time opens the next day.
      'business_date', (
        select (coalesce(min(created_at) filter (where order_source = 'pos'), p_day.opened_at) at time zone timezone)::date
        from taken
      ),
      -- What is paid online during the closing count is the next day's.
      'as_of', coalesce(p_day.closed_at, private.now(id))
    )
  from overall, restaurants
  where restaurants.id = p_day.restaurant_id
$$;
