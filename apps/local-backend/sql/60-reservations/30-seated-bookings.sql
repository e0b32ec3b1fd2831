-- A seated booking and its open table session keep each other in step.

create function private.assert_table_empty(p_booking restaurant_reservations) returns void
language plpgsql stable as $$
begin
  -- The app knows this refusal by its words.
  if private.has_seated_guests(p_booking.restaurant_id, p_booking.table_id, p_booking.id) then
    raise exception 'This table already has seated guests.';
  end if;
end $$;

-- Called with a seated booking as a save has just left it.
create function private.update_booking_session(p_booking restaurant_reservations, p_party_changed boolean)
returns void
language plpgsql as $$
declare
  v_session table_sessions;
begin
  select * into v_session from table_sessions where reservation_id = p_booking.id and ended_at is null for update;
  if not found then
    return;
  end if;
  if p_booking.status <> 'seated' then
    perform private.end_session(v_session);
    return;
  end if;

  if p_booking.table_id <> v_session.table_id then
    perform private.assert_table_empty(p_booking);
    update table_sessions
    set table_id = p_booking.table_id, joined_table_ids = '{}', display_name = null
    where id = v_session.id;
  end if;
  if p_party_changed then
    update table_sessions set guest_count = p_booking.party_size where id = v_session.id;
  end if;
end $$;

-- The other way round: guests who leave complete their booking, and guests who move take it along.
create function private.follow_session() returns trigger
language plpgsql as $$
begin
  if new.ended_at is not null then
    update restaurant_reservations set status = 'completed' where id = new.reservation_id and status = 'seated';
  else
    update restaurant_reservations set table_id = new.table_id
    where id = new.reservation_id and status = 'seated' and table_id is distinct from new.table_id;
  end if;
  return null;
end $$;

create trigger carry_booking after update of ended_at, table_id on table_sessions
  for each row when (old.ended_at is null and new.reservation_id is not null)
  execute function private.follow_session();
