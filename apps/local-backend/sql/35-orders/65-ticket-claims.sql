-- Which device prints an order's kitchen ticket, where several could.
create table private.ticket_claims (
  order_id uuid primary key references orders on delete cascade,
  restaurant_id uuid not null references restaurants on delete cascade,
  -- A device asks for online orders under a name of their own, and fires tickets by a key until it comes for them.
  device_id text not null,
  -- A fired ticket is "promised" until its device comes for it, and "handed" over then. One that was free to claim is
  -- "taken". Either is "kept" once its device has been heard of since, or "returned" if that cannot reach its printer.
  state text not null check (state in ('promised', 'handed', 'taken', 'kept', 'returned')),
  since timestamptz not null
);
create index on private.ticket_claims (restaurant_id, device_id) where state in ('promised', 'handed', 'taken');

-- A device that falls silent with a ticket sleeps, or has lost its power or its connection. The kitchen cannot wait, so
-- after a minute another may take the ticket over.
create function private.is_abandoned(p_claim private.ticket_claims) returns boolean
language sql stable as $$
  select p_claim.state in ('promised', 'handed', 'taken')
    and p_claim.since between private.now(p_claim.restaurant_id) - interval '1 hour'
      and private.now(p_claim.restaurant_id) - interval '1 minute'
$$;

-- True for the first device to ask, and for that one again: it missed its answer, and may be about to miss the next and
-- fall silent. Where a ticket was taken before, that copy may come out as well, even after the next, so both say so.
create function private.claim_ticket(p_order orders, p_device_id text, p_state text default 'taken') returns boolean
language plpgsql set search_path = public as $$
begin
  perform mark_pos_ticket_printed(order_id) from private.ticket_claims claim
  where order_id = p_order.id and device_id <> p_device_id and state <> 'promised' and private.is_abandoned(claim);

  insert into private.ticket_claims (order_id, restaurant_id, device_id, state, since)
  values (p_order.id, p_order.restaurant_id, p_device_id, p_state, private.now(p_order.restaurant_id))
  on conflict (order_id) do update
    set device_id = excluded.device_id, state = excluded.state, since = excluded.since
    where ticket_claims.device_id in (excluded.device_id, private.device_id()) or ticket_claims.state = 'returned'
      or private.is_abandoned(ticket_claims);

  return exists (select from private.ticket_claims where order_id = p_order.id and device_id = p_device_id);
end $$;
