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
-- minute their ticket is anyone's. So is that of a till which prints such tickets and heard, but has claimed none: it was
-- cut off just then. One that was timed goes round with the fired tickets: the tablet that has taken it there goes by
-- another name here, and would take it from itself.
create function private.orders_without_link_ticket(p_restaurant_id uuid) returns setof uuid
language plpgsql stable set search_path = public as $$
begin
  return query select payment.order_id
  from private.payment_links link
  join payment_transactions payment on payment.id = link.payment_id
  join orders on orders.id = payment.order_id
  left join pos_registers on pos_registers.id = link.register_id
  where link.restaurant_id = p_restaurant_id and not link.was_in_kitchen
    and (not link.was_heard or private.prints_ticket(orders, pos_registers.device_id, true))
    and payment.created_at between private.now(p_restaurant_id) - interval '1 hour'
      and private.now(p_restaurant_id) - interval '1 minute'
    and not exists (select from private.ticket_fires where order_id = payment.order_id);
end $$;

-- The orders that are free to claim, those that nobody has accepted for a while, for every device to tell of them, and
-- those that the asking device has just claimed. It may not have heard that it won, and a listed order is retried at once
-- rather than after a rest. What it has printed already, it does not print again.
create function private.list_online_receipts(p_restaurant_id uuid, p_is_test boolean, p_device_id uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_now timestamptz := private.now(p_restaurant_id);
  v_ids uuid[];
begin
  perform private.assert_access(p_restaurant_id);
  update private.ticket_claims set state = 'kept'
  where restaurant_id = p_restaurant_id and device_id = p_device_id::text and state = 'taken'
    and since < v_now - interval '10 seconds';

  v_ids := array(
    select id from orders left join private.ticket_claims claim on order_id = id
    where orders.restaurant_id = p_restaurant_id and is_test = p_is_test
      -- As `awaits_online_print` has it too, but here an index passes over the orders of years.
      and coalesce(scheduled_for, placed_at) > v_now - interval '24 hours'
      and (
        order_source = 'storefront' or claim.state in ('returned', 'taken')
        or id in (select private.orders_without_link_ticket(p_restaurant_id))
      )
      and private.awaits_online_print(orders)
      and (not private.must_be_accepted(orders) or placed_at < v_now - interval '2 minutes')
      and (
        claim is null or claim.state = 'returned' or private.is_abandoned(claim)
        or (claim.device_id = p_device_id::text and claim.since >= v_now - interval '30 seconds')
      )
  );
  -- A device looks for the mark before it claims.
  perform mark_pos_ticket_printed(order_id) from private.ticket_claims
  where order_id = any (v_ids) and state = 'taken' and device_id <> p_device_id::text;

  return private.order_feed(p_restaurant_id, (
    select jsonb_agg(
      private.order_row(orders) || jsonb_build_object('must_be_accepted', private.must_be_accepted(orders))
      order by placed_at
    )
    from orders where id = any (v_ids)
  ));
end $$;

-- What a device has claimed before, it may print however late.
create function private.claim_online_receipt(
  p_restaurant_id uuid, p_is_test boolean, p_order_id uuid, p_device_id uuid
) returns boolean
language plpgsql security definer set search_path = public as $$
declare
  v_order orders;
begin
  perform private.assert_access(p_restaurant_id);
  select * into v_order from orders
  where id = p_order_id and restaurant_id = p_restaurant_id and is_test = p_is_test
    and not private.is_called_off(status) and not private.must_be_accepted(orders)
  for no key update;
  if private.awaits_online_print(v_order) then
    if not private.claim_ticket(v_order, p_device_id::text) then
      return false;
    end if;
    -- Only what is accepted automatically is printed before staff have accepted it.
    update orders
    set status = 'accepted',
        fulfillment_snapshot = fulfillment_snapshot || jsonb_build_object('accepted_at', private.now(p_restaurant_id))
    where id = p_order_id and status <> 'accepted';
    return true;
  end if;
  return exists (
    select from private.ticket_claims
    where order_id = v_order.id and device_id in (p_device_id::text, private.device_id())
  );
end $$;

-- A device that has an order's ticket, but cannot reach its printer, gives it back for one that can.
create function release_pos_online_receipt(p_order_id uuid, p_device_id uuid) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.assert_access((select restaurant_id from orders where id = p_order_id));
  -- The other devices watch the orders alone. A ticket that one of them has taken, and cannot print either, waits for
  -- their next look: with no paper anywhere, it would go round without a rest.
  update orders set updated_at = updated_at
  where id = p_order_id
    and not exists (select from private.ticket_claims where order_id = orders.id and state in ('taken', 'returned'));

  insert into private.ticket_claims (order_id, restaurant_id, device_id, state, since)
  select id, restaurant_id, p_device_id::text, 'returned', private.now(restaurant_id) from orders where id = p_order_id
  on conflict (order_id) do update set state = 'returned', device_id = excluded.device_id
    where ticket_claims.device_id in (excluded.device_id, private.device_id());
end $$;
