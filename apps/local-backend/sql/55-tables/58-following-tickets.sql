-- A table follows its tickets. These run at the commit, so they see what a request has left and not its steps.

-- The tills that are taking a ticket of the table. One may be out of reach of the network, and is given a few minutes to
-- return with what it has rung up. A ticket that nobody has touched for longer was only left on the screen.
create function private.tills_serving(p_session_id uuid) returns setof text
language sql stable as $$
  select device_id from tabs join pos_tab_edit_occupancy lease on lease.tab_id = tabs.id
  where table_session_id = p_session_id
    and expires_at > private.now(tabs.restaurant_id) - interval '4 minutes'
    and updated_at > private.now(tabs.restaurant_id) - interval '15 minutes'
$$;

create function private.is_served_elsewhere(p_session_id uuid) returns boolean
language sql stable as $$
  select exists (select from private.tills_serving(p_session_id) till where till <> coalesce(private.device_id(), ''))
$$;

-- A table is free once its guests have paid and nothing more is owed. Guests who order by QR pay as they go, so their
-- table waits to be cleared; so does one for which a new ticket is just being taken.
create function private.follow_tickets(p_session_id uuid, p_may_end boolean) returns void
language plpgsql as $$
begin
  perform private.take_turn(restaurant_id) from table_sessions where id = p_session_id;
  perform private.end_session(session) from table_sessions session
  where session.id = p_session_id
    and p_may_end
    and session.ended_at is null
    and session.has_paid
    and not private.has_unpaid_tickets(session.id)
    and not exists (select from private.qr_table_guests where session_id = session.id)
    and not exists (select private.tills_serving(session.id));
end $$;

create function private.follow_tab() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  perform private.follow_tickets(old.table_session_id, p_may_end => true) where old.table_session_id is not null;
  -- A ticket that has just been opened is still empty, and not yet held.
  perform private.follow_tickets(new.table_session_id, p_may_end => false)
  where new.table_session_id is not null and new.table_session_id is distinct from old.table_session_id;
  return null;
end $$;

create constraint trigger follow_tab after update on tabs deferrable initially deferred
  for each row when (
    coalesce(old.table_session_id, new.table_session_id) is not null
    and (old.table_session_id, old.status, old.subtotal_amount, old.total_amount)
      is distinct from (new.table_session_id, new.status, new.subtotal_amount, new.total_amount)
  )
  execute function private.follow_tab();

create function private.follow_order() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  update table_sessions set has_paid = true
  where id = new.table_session_id and not has_paid and new.payment_status = 'payment_confirmed';
  perform private.follow_tickets(new.table_session_id, p_may_end => true);
  return null;
end $$;

create constraint trigger follow_order after update of status, payment_status on orders deferrable initially deferred
  for each row when (new.table_session_id is not null and private.is_unpaid(old) and not private.is_unpaid(new))
  execute function private.follow_order();

create function private.follow_lease() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  perform private.follow_tickets(table_session_id, p_may_end => true) from tabs
  where id = old.tab_id and table_session_id is not null;
  return null;
end $$;

create constraint trigger follow_lease after delete on pos_tab_edit_occupancy deferrable initially deferred
  for each row execute function private.follow_lease();

-- A till that dies never gives its lease back, and one that lies idle keeps it. Nor does anybody have to say that guests
-- have left who owe nothing: from four in the morning, last night's are not in the way of today's. Tables that were joined
-- ahead wait for the large party that has booked one of them.
create function private.free_abandoned_tables(p_restaurant_id uuid) returns void
language plpgsql as $$
begin
  perform private.follow_tickets(session.id, p_may_end => true)
  from table_sessions session
  join tabs on table_session_id = session.id and status = 'open'
  where session.restaurant_id = p_restaurant_id and ended_at is null and has_paid
    and not private.has_unpaid_tickets(session.id)
  group by session.id
  having max(opened_at) < private.now(p_restaurant_id) - interval '4 minutes';

  perform private.end_session(session) from table_sessions session join restaurants on restaurants.id = restaurant_id
  where restaurant_id = p_restaurant_id and ended_at is null
    and (started_at at time zone timezone - interval '4 hours')::date
      < (private.local_now(p_restaurant_id) - interval '4 hours')::date
    and not private.has_unpaid_tickets(session.id) and not exists (select private.tills_serving(session.id))
    and not (joined_table_ids <> '{}' and exists (
      select from restaurant_reservations booking join restaurant_tables booked on booked.id = booking.table_id
      where booking.restaurant_id = p_restaurant_id
        and date = private.today(p_restaurant_id)
        and booking.status in ('pending', 'confirmed')
        and party_size > private.table_seats(booked)
        and (private.session_awaiting(booking)).id = session.id
    ));
end $$;
