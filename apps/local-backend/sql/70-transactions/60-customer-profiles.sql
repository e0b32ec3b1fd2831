-- A customer belongs to a tier once they reach its threshold: points of the last year, or visits.
create table private.membership_tiers (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  name text not null,
  type text not null check (type in ('points', 'visits')),
  threshold integer not null
);
create index on private.membership_tiers (restaurant_id);

-- The token alone opens a card's page, so it is not the customer's id.
create table private.membership_cards (
  token uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  customer_id uuid not null unique references customers on delete cascade
);

create function private.customer_of(p_restaurant_id uuid, p_customer_id uuid) returns customers
language plpgsql stable set search_path = public as $$
declare
  v_customer customers;
begin
  perform private.assert_access(p_restaurant_id);
  select * into v_customer from customers where id = p_customer_id and restaurant_id = p_restaurant_id;
  if not found then
    raise exception 'This customer no longer exists.' using errcode = 'PT404';
  end if;
  return v_customer;
end $$;

-- Live orders, each with what was paid for it and not given back. Real money may have been taken for a test order.
create view private.customer_orders as
  select
    orders.*,
    (
      select coalesce(sum(captured_amount - refunded_amount), 0) from payment_transactions
      where order_id = orders.id
    ) as spent
  from orders
  where not is_test or exists (select from payment_transactions paid where order_id = orders.id and not paid.is_test);

-- A point for each whole unit of currency spent; a visit for each day with an honoured booking or a paid order.
create function private.membership(p_customer customers) returns jsonb
language sql stable set search_path = public as $$
  with paid as (
    select * from private.customer_orders where customer_id = p_customer.id and spent > 0
  ),
  days as (
    select date from restaurant_reservations
    where customer_id = p_customer.id and status in ('seated', 'completed')
    union
    select (placed_at at time zone timezone)::date from paid join restaurants on restaurants.id = paid.restaurant_id
  ),
  standing as (
    select (select count(*) from days) as visits, floor(coalesce(sum(spent), 0) / 100) as points
    from paid where placed_at > private.now(p_customer.restaurant_id) - interval '1 year'
  )
  select jsonb_build_object('visits', visits, 'tiers', (
    select coalesce(jsonb_agg(
      jsonb_build_object('id', id, 'name', name, 'type', type, 'points', points) order by type, threshold
    ), '[]')
    from private.membership_tiers
    where restaurant_id = p_customer.restaurant_id
      and threshold <= case type when 'points' then points else visits end
  ))
  from standing
$$;

create function private.customer_history(p_customer customers) returns jsonb
language sql stable set search_path = public as $$
  with placed as (
    select *, not private.is_called_off(status) as stands
    from private.customer_orders where customer_id = p_customer.id
  )
  select jsonb_build_object(
    'totalSpent', coalesce(sum(spent), 0),
    'orderCount', count(*) filter (where stands),
    'lastOrderAt', max(placed_at) filter (where stands),
    'orders', coalesce(jsonb_agg(jsonb_build_object(
      'id', id,
      'orderNumber', order_number,
      'status', status,
      'totalAmount', customer_total_amount,
      'currency', currency,
      'placedAt', placed_at
    ) order by placed_at desc), '[]'),
    'payments', (
      select coalesce(jsonb_agg(
        (listed - 'order') || jsonb_build_object('transaction', listed) order by payment.created_at desc
      ), '[]')
      from private.listed_payments payment, private.transaction_row(payment.id) listed
      where payment.order_id in (select id from placed)
    ),
    'reservations', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', id, 'reference', reference, 'date', date, 'time', time, 'partySize', party_size, 'status', status
      )), '[]')
      from restaurant_reservations where customer_id = p_customer.id
    )
  )
  from placed
$$;

create function private.customer_profile(p_restaurant_id uuid, p_customer_id uuid) returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_build_object(
    'membership', private.membership(customer),
    'customer', private.customer_history(customer) || jsonb_build_object(
      'id', customer.id,
      'fullName', customer.full_name,
      'email', coalesce(customer.email, ''),
      'phone', customer.phone_e164,
      'address', customer.address,
      'deliveryInstructions', customer.delivery_instructions,
      'createdAt', customer.created_at,
      'customerGroup', customer.customer_group,
      'locale', restaurants.locale,
      'currency', restaurants.currency,
      'reservationTimezone', restaurants.timezone
    )
  )
  from private.customer_of(p_restaurant_id, p_customer_id) customer
  join restaurants on restaurants.id = customer.restaurant_id
$$;

create function private.set_customer_group(p_restaurant_id uuid, p_customer_id uuid, p_group text) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.customer_of(p_restaurant_id, p_customer_id);
  update customers set customer_group = p_group where id = p_customer_id;
end $$;

-- A customer keeps one card.
create function private.issue_membership_card(p_restaurant_id uuid, p_customer_id uuid) returns uuid
language plpgsql security definer set search_path = public as $$
begin
  perform private.customer_of(p_restaurant_id, p_customer_id);
  insert into private.membership_cards (restaurant_id, customer_id) values (p_restaurant_id, p_customer_id)
  on conflict (customer_id) do nothing;
  return (select token from private.membership_cards where customer_id = p_customer_id);
end $$;

create function private.membership_card(p_token text) returns jsonb
language sql stable set search_path = public as $$
  select private.membership(customers)
    || jsonb_build_object('restaurantName', restaurants.name, 'holder', customers.full_name)
  from private.membership_cards card
  join customers on customers.id = card.customer_id
  join restaurants on restaurants.id = card.restaurant_id
  where card.token::text = lower(p_token)
$$;
