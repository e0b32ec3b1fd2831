-- Which device prints an order that no till prints by itself: the first to ask, for good.
create table private.online_receipt_claims (
  order_id uuid primary key references orders on delete cascade,
  device_id uuid not null,
  claimed_at timestamptz not null
);

-- What was sent off at a till that had no printer for its kitchen ticket then, and is left to the others. Any other ticket
-- waits in its till's own queue, also once the printer has been removed.
create table private.orders_without_printer (
  order_id uuid primary key references orders on delete cascade,
  device_id text not null
);

-- For a new order. A payment link's till is the one that sent it.
create function private.note_missing_printer(p_order orders) returns void
language plpgsql as $$
begin
  insert into private.orders_without_printer (order_id, device_id)
  select p_order.id, till
  from coalesce(private.device_id(), (
    select device_id from private.payment_links link join pos_registers sender on sender.id = register_id
    where tab_id = p_order.pos_tab_id
  )) till
  where till <> '' and not private.prints_ticket(p_order, till);
end $$;

-- What the kitchen has yet to make, and no till prints by itself: what a guest has ordered, on the website or by a table's
-- QR code, and what was sent off at a till without a printer. The age limit keeps a printer that is set up today from
-- printing the orders of last week; an order placed ahead counts from the time that it is wanted.
create function private.awaits_online_print(p_order orders) returns boolean
language plpgsql stable set search_path = public as $$
begin
  return p_order.status in ('pending', 'payment_confirmed', 'accepted')
    and p_order.kds_completed_at is null
    and coalesce(p_order.scheduled_for, p_order.placed_at) > private.now(p_order.restaurant_id) - interval '24 hours'
    and not private.must_be_accepted(p_order)
    and (
      p_order.order_source = 'storefront'
      or exists (
        select from private.orders_without_printer
        where order_id = p_order.id
          -- Once it has a printer, the till alone is offered what it sold. It may have had the printer all along, of which the
          -- backend has only heard since, and it knows what it has printed.
          and (device_id = private.device_id() or not private.prints_ticket(p_order, device_id))
      ) and not exists (select from private.ticket_fires where order_id = p_order.id)
    );
end $$;

-- The unclaimed orders, and those that the asking device has just claimed. It may not have heard that it won, and
-- a listed order is retried at once rather than after a rest. What it has printed already, it does not print again.
-- A device that would print only the customer's copy is not offered an order while another one prints the ticket.
create function private.list_online_receipts(p_restaurant_id uuid, p_is_test boolean, p_device_id uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  v_now timestamptz := private.now(p_restaurant_id);
begin
  perform private.assert_access(p_restaurant_id);
  return private.order_feed(p_restaurant_id, (
    select jsonb_agg(private.order_row(orders) order by placed_at)
    from orders left join private.online_receipt_claims claim on order_id = id
    where restaurant_id = p_restaurant_id and is_test = p_is_test
      -- A tablet that is woken in the morning must not get the night's orders, nor a kitchen that has cooked without the
      -- tickets of its tills those of the last hours.
      and coalesce(scheduled_for, placed_at) > v_now - interval '6 hours'
      and (order_source = 'storefront' or placed_at > v_now - interval '1 hour')
      and private.awaits_online_print(orders)
      and (claim is null or (device_id = p_device_id and claimed_at >= v_now - interval '30 seconds'))
      and (
        private.prints_ticket(orders, private.device_id(), true)
        or order_source = 'storefront' and not private.prints_ticket(orders, '%', true)
      )
  ));
end $$;

-- True for the first device to ask, and for that one again, however late: its first answer may have been lost.
create function private.claim_online_receipt(
  p_restaurant_id uuid, p_is_test boolean, p_order_id uuid, p_device_id uuid
) returns boolean
language plpgsql security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  insert into private.online_receipt_claims (order_id, device_id, claimed_at)
  select id, p_device_id, private.now(restaurant_id) from orders
  where id = p_order_id and restaurant_id = p_restaurant_id and is_test = p_is_test
    and private.awaits_online_print(orders)
  on conflict do nothing;
  -- Only what is accepted automatically is printed before staff have accepted it.
  if found then
    update orders set status = 'accepted' where id = p_order_id and status <> 'accepted';
  end if;

  return exists (
    select from private.online_receipt_claims claim join orders on orders.id = order_id
    where order_id = p_order_id and restaurant_id = p_restaurant_id and is_test = p_is_test
      and device_id = p_device_id and not private.is_called_off(status)
  );
end $$;
