-- Which device prints an online order. The key lets exactly one win.
create table private.online_receipt_claims (
  order_id uuid primary key references orders on delete cascade,
  restaurant_id uuid not null references restaurants on delete cascade,
  device_id uuid not null,
  -- Null once it has been given back. Its device may still print the order, unless another takes it over.
  claimed_at timestamptz,
  -- Whether its device has asked for orders since.
  was_heard boolean not null default false
);
create index on private.online_receipt_claims (restaurant_id) where not was_heard;

-- What a guest has ordered, on the website or by a table's QR code, and the kitchen has yet to make. The age limit
-- keeps a printer that is set up today from printing the orders of last week; an order placed ahead counts from the
-- time that it is wanted.
create function private.awaits_online_print(p_order orders) returns boolean
language sql stable set search_path = public as $$
  select p_order.status in ('pending', 'payment_confirmed', 'accepted')
    and p_order.kds_completed_at is null
    and coalesce(p_order.scheduled_for, p_order.placed_at) > private.now(p_order.restaurant_id) - interval '24 hours'
$$;

-- Orders that a paid link sent to the kitchen while the till that had sent the link slept, or was gone for good. After a
-- minute their ticket is anyone's, unless it was timed and prints where that was done.
create function private.orders_without_link_ticket(p_restaurant_id uuid, p_device_id uuid) returns setof uuid
language sql stable set search_path = public as $$
  select payment.order_id
  from private.payment_links link
  join payment_transactions payment on payment.id = link.payment_id
  where link.restaurant_id = p_restaurant_id and not link.was_in_kitchen and not link.was_heard
    and coalesce(link.ticket_device_id, p_device_id::text) = p_device_id::text
    and payment.created_at between private.now(p_restaurant_id) - interval '1 hour'
      and private.now(p_restaurant_id) - interval '1 minute'
    and not exists (select from private.ticket_fires where order_id = payment.order_id and print_snapshot is not null)
$$;

-- A device asks every few seconds. One that falls silent as it claims an order has lost its power or its connection, and
-- after a minute another may take the order over.
create function private.is_abandoned(p_claim private.online_receipt_claims) returns boolean
language sql stable as $$
  select not p_claim.was_heard
    and p_claim.claimed_at between private.now(p_claim.restaurant_id) - interval '1 hour'
      and private.now(p_claim.restaurant_id) - interval '1 minute'
$$;

create function private.hear_printing_device(p_restaurant_id uuid, p_device_id uuid) returns void
language plpgsql set search_path = public as $$
begin
  update private.online_receipt_claims
  set was_heard = true
  where restaurant_id = p_restaurant_id and device_id = p_device_id and not was_heard
    and claimed_at < private.now(p_restaurant_id) - interval '10 seconds';

  -- The ticket may have come out all the same, and the next one says so.
  perform mark_pos_ticket_printed(orders.id)
  from private.online_receipt_claims claim join orders on orders.id = claim.order_id
  where claim.restaurant_id = p_restaurant_id and not was_heard and private.is_abandoned(claim)
    and not fulfillment_snapshot ? 'printed_by_hand';

  update private.payment_links link set ticket_device_id = null
  from private.online_receipt_claims claim join orders on orders.id = claim.order_id
  where claim.restaurant_id = p_restaurant_id and not claim.was_heard and private.is_abandoned(claim)
    and link.tab_id = orders.pos_tab_id and ticket_device_id = claim.device_id::text;
end $$;

-- The unclaimed orders, and those that the asking device has just claimed. It may not have heard that it won, and
-- a listed order is retried at once rather than after a rest. What it has printed already, it does not print again.
create function private.list_online_receipts(p_restaurant_id uuid, p_is_test boolean, p_device_id uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  perform private.hear_printing_device(p_restaurant_id, p_device_id);
  return private.order_feed(p_restaurant_id, (
    select jsonb_agg(private.order_row(orders) order by placed_at)
    from orders
    where restaurant_id = p_restaurant_id and is_test = p_is_test
      and (
        order_source = 'storefront' or id in (select private.orders_without_link_ticket(p_restaurant_id, p_device_id))
      )
      and private.awaits_online_print(orders)
      and (status = 'accepted' or private.auto_accepts(restaurant_id, fulfillment_type))
      and not exists (
        select from private.online_receipt_claims claim
        where claim.order_id = orders.id and claim.claimed_at is not null and not private.is_abandoned(claim)
          and (claim.device_id <> p_device_id or claim.claimed_at < private.now(p_restaurant_id) - interval '30 seconds')
      )
  ));
end $$;

-- True for the first device to ask, and for that device again: its first answer may have been lost.
create function private.claim_online_receipt(
  p_restaurant_id uuid, p_is_test boolean, p_order_id uuid, p_device_id uuid
) returns boolean
language plpgsql security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  if not (
    select private.take_link_ticket(pos_tab_id, p_device_id::text) from orders
    where id = p_order_id and restaurant_id = p_restaurant_id
  ) then
    return false;
  end if;
  perform release_pos_online_receipt(order_id, device_id) from private.online_receipt_claims claim
  where order_id = p_order_id and device_id <> p_device_id and private.is_abandoned(claim);
  insert into private.online_receipt_claims (order_id, restaurant_id, device_id, claimed_at)
  select id, restaurant_id, p_device_id, private.now(restaurant_id) from orders
  where id = p_order_id and restaurant_id = p_restaurant_id and is_test = p_is_test
    and private.awaits_online_print(orders)
  on conflict (order_id) do update
    set device_id = excluded.device_id, claimed_at = excluded.claimed_at, was_heard = false
    where online_receipt_claims.claimed_at is null;

  return exists (
    select from private.online_receipt_claims claim join orders on orders.id = claim.order_id
    where claim.order_id = p_order_id and claim.restaurant_id = p_restaurant_id and claim.device_id = p_device_id
      and orders.is_test = p_is_test and orders.status not in ('declined', 'cancelled', 'voided')
  );
end $$;

-- A device that has won an order, but cannot reach its printer, gives it back for one that can.
create function release_pos_online_receipt(p_order_id uuid, p_device_id uuid) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.assert_access((select restaurant_id from orders where id = p_order_id));
  update private.online_receipt_claims
  set claimed_at = null
  where order_id = p_order_id and device_id = p_device_id;
  update private.payment_links
  set ticket_device_id = null
  where tab_id = (select pos_tab_id from orders where id = p_order_id) and ticket_device_id = p_device_id::text;
end $$;
