-- A table is free once its guests have paid and owe nothing more. These run at the commit, so they see what a request has
-- left and not its steps.

-- Guests who order by QR pay as they go, so their table waits to be cleared. One with a ticket open on a till's screen waits
-- for that till.
create function private.is_paid_up(p_session table_sessions) returns boolean
language sql stable as $$
  select exists (select from orders where table_session_id = p_session.id and payment_status = 'payment_confirmed')
    and not private.has_unpaid_tickets(p_session.id)
    and not exists (select from private.qr_table_guests where session_id = p_session.id)
    and not exists (select private.tills_with_ticket_open(p_session.id))
$$;

create function private.free_paid_table(p_session_id uuid) returns void
language plpgsql as $$
begin
  -- Two tills may each be paying one of its last two tickets.
  perform private.take_turn(restaurant_id) from table_sessions where id = p_session_id;
  perform private.end_session(session) from table_sessions session
  where id = p_session_id and ended_at is null and private.is_paid_up(session);
end $$;

create function private.leave_table() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  perform private.free_paid_table(old.table_session_id);
  return null;
end $$;

create constraint trigger leave_table after update of table_session_id, status on tabs deferrable initially deferred
  for each row when (
    old.table_session_id is not null
    and (old.table_session_id, old.status) is distinct from (new.table_session_id, new.status)
  )
  execute function private.leave_table();

create constraint trigger leave_table after update of status, payment_status on orders deferrable initially deferred
  for each row when (old.table_session_id is not null and private.is_unpaid(old) and not private.is_unpaid(new))
  execute function private.leave_table();

create function private.follow_lease() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  perform private.free_paid_table(table_session_id) from tabs where id = old.tab_id and table_session_id is not null;
  return null;
end $$;

create constraint trigger follow_lease after delete on pos_tab_edit_occupancy deferrable initially deferred
  for each row execute function private.follow_lease();

-- A till that dies never gives its lease back.
create function private.free_paid_tables(p_restaurant_id uuid) returns void
language sql as $$
  select private.free_paid_table(id) from table_sessions session
  where restaurant_id = p_restaurant_id and ended_at is null and private.is_paid_up(session)
$$;
