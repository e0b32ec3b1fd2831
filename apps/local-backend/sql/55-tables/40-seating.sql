-- Joining, separating and moving tables, and seating a quick tab. The app knows the refusals here by their words.

create function private.floor_table(p_restaurant_id uuid, p_table_id uuid) returns restaurant_tables
language plpgsql stable as $$
declare
  v_table restaurant_tables;
begin
  select * into v_table from restaurant_tables where id = p_table_id and restaurant_id = p_restaurant_id;
  if not found then
    raise exception 'This table is no longer on the floor plan.';
  end if;
  return v_table;
end $$;

-- A party with a booking needs the table for the rest of its stay; any other only needs it now. Up to half an hour early, it
-- need not wait until the time of guests who never came is over, only because nobody has marked them as a no-show.
create function private.assert_table_can_seat(p_table restaurant_tables, p_guests integer, p_booking_id uuid default null)
returns void
language plpgsql stable as $$
declare
  v_now timestamp := private.local_now(p_table.restaurant_id);
  v_stay tsrange := (
    select private.stay_from(booking, v_now) * tsrange(least(date + time, v_now + interval '30 minutes'), null)
    from restaurant_reservations booking where id = p_booking_id
  );
begin
  if private.is_table_reserved(p_table.id, coalesce(v_stay, tsrange(v_now, v_now, '[]')), p_booking_id) then
    raise exception 'This table has a conflicting reservation.';
  elsif private.table_seats(p_table) < p_guests then
    raise exception 'This table does not have enough seats.';
  end if;
end $$;

-- Hands a party, with its bookings, tickets, note and call for staff, to another session, and ends its own.
create function private.merge_session(p_from table_sessions, p_into table_sessions) returns void
language plpgsql as $$
declare
  v_tab_id uuid;
begin
  -- What they have ordered so far stays on their own guest's profile.
  update tabs set customer_id = private.session_customer(p_from.id) where table_session_id = p_from.id and customer_id is null;
  update orders set customer_id = private.session_customer(p_from.id)
  where table_session_id = p_from.id and customer_id is null;
  for v_tab_id in
    select id from tabs where table_session_id = p_from.id and status <> 'voided' order by session_ticket_number
  loop
    perform private.add_ticket(p_into, v_tab_id);
  end loop;
  update orders set table_session_id = p_into.id where table_session_id = p_from.id;
  update private.qr_table_guests set session_id = p_into.id where session_id = p_from.id;

  update table_sessions set reservation_id = null, joined_reservation_ids = '{}' where id = p_from.id;
  perform private.end_session(p_from);
  update table_sessions
  set guest_count = least(guest_count + p_from.guest_count, 100),
      joined_reservation_ids = joined_reservation_ids || private.session_bookings(p_from),
      started_at = least(started_at, p_from.started_at),
      checkout_note = nullif(concat_ws(E'\n', checkout_note, p_from.checkout_note), ''),
      staff_requested_at = least(staff_requested_at, p_from.staff_requested_at)
  where id = p_into.id;
end $$;

-- Shorter names first, so that T2 comes before T10.
create function private.joined_name(p_table_ids uuid[]) returns text
language sql stable as $$
  select string_agg(name, '/' order by length(name), name) from restaurant_tables where id = any (p_table_ids)
$$;

-- A party with a booking keeps its session, so that the booking stays on its table; otherwise the one that has sat
-- longest does. Free tables alone make a new one.
create function join_pos_tables(
  p_restaurant_id uuid, p_table_ids uuid[], p_register_id uuid, p_staff_id uuid, p_request_id uuid
) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_parameters jsonb := jsonb_build_array(p_table_ids, p_register_id, p_staff_id);
  v_answer jsonb;
  v_table_id uuid;
  v_table_ids uuid[] := p_table_ids;
  v_session table_sessions;
  v_other table_sessions;
begin
  perform private.assert_access(p_restaurant_id);
  v_answer := private.replayed_request(
    p_restaurant_id, 'join', p_request_id, v_parameters, 'This request has already joined other tables.'
  );
  if v_answer is not null then
    return v_answer;
  end if;

  perform private.lock_floor(p_restaurant_id);
  perform private.assert_staff(p_restaurant_id, p_staff_id);
  perform private.assert_register(p_register_id, p_restaurant_id);
  if (select count(distinct id) from unnest(p_table_ids) id) < 2 then
    raise exception 'Select at least two tables to join.';
  elsif (select count(distinct (private.floor_table(p_restaurant_id, id)).room_id) from unnest(p_table_ids) id) > 1 then
    raise exception 'Only tables in the same room can be joined.';
  end if;
  foreach v_table_id in array p_table_ids loop
    if (private.session_at(p_restaurant_id, v_table_id)).id is null then
      perform private.assert_table_can_seat(private.floor_table(p_restaurant_id, v_table_id), 0);
    end if;
  end loop;

  for v_other in
    select * from table_sessions
    where restaurant_id = p_restaurant_id and ended_at is null and (table_id || joined_table_ids) && p_table_ids
    order by reservation_id is null, started_at, id
  loop
    v_table_ids := v_table_ids || v_other.table_id || v_other.joined_table_ids;
    if v_session.id is not null then
      perform private.merge_session(v_other, v_session);
    end if;
    v_session := private.open_session(p_restaurant_id, coalesce(v_session.id, v_other.id));
  end loop;
  if v_session.id is null then
    insert into table_sessions (restaurant_id, table_id, guest_count) values (p_restaurant_id, p_table_ids[1], 2)
    returning * into v_session;
  end if;

  update table_sessions
  set joined_table_ids = array(
        select id from restaurant_tables where id = any (v_table_ids) and id <> v_session.table_id order by length(name), name
      )
  where id = v_session.id
  returning to_jsonb(table_sessions) into v_answer;
  return private.remember_request(p_restaurant_id, 'join', p_request_id, v_parameters, v_answer);
end $$;

create function private.keep_session_at(p_session_id uuid, p_table_id uuid) returns table_sessions
language sql as $$
  update table_sessions set table_id = p_table_id, joined_table_ids = '{}'
  where id = p_session_id
  returning *
$$;

create function separate_pos_tables(p_restaurant_id uuid, p_session_id uuid, p_table_id uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_session table_sessions := private.lock_session(p_restaurant_id, p_session_id);
begin
  if (private.session_at(p_restaurant_id, p_table_id)).id is distinct from p_session_id then
    raise exception 'Choose one of the joined tables.';
  elsif v_session.reservation_id is not null and v_session.table_id <> p_table_id then
    -- The booking moves with its guests, however many of them stay.
    perform private.assert_table_can_seat(private.floor_table(p_restaurant_id, p_table_id), 0, v_session.reservation_id);
  end if;
  return to_jsonb(private.keep_session_at(p_session_id, p_table_id));
end $$;

create function move_pos_table_session(p_restaurant_id uuid, p_session_id uuid, p_table_id uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  v_session table_sessions := private.lock_session(p_restaurant_id, p_session_id);
  v_table restaurant_tables := private.floor_table(p_restaurant_id, p_table_id);
begin
  if v_session.table_id = p_table_id and v_session.joined_table_ids = '{}' then
    return;
  elsif (private.session_at(p_restaurant_id, p_table_id)).id <> p_session_id then
    raise exception 'This table already has seated guests.';
  end if;
  perform private.assert_table_can_seat(v_table, v_session.guest_count, v_session.reservation_id);
  perform private.keep_session_at(p_session_id, p_table_id);
end $$;

-- At a free table the tab starts a session; at a seated one it becomes one more ticket of that party.
create function assign_pos_quick_tab_table(p_restaurant_id uuid, p_tab_id uuid, p_table_id uuid, p_guest_count integer)
returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_tab tabs := private.lock_tab(p_tab_id, p_restaurant_id);
  v_session table_sessions := private.session_at(p_restaurant_id, p_table_id);
begin
  perform private.assert_tab_editable(v_tab);
  perform private.assert_not_scheduled(v_tab);
  perform private.assert_guest_count(p_guest_count);

  if v_session.id = v_tab.table_session_id then
    return to_jsonb(v_tab);
  elsif v_session.id is null then
    perform private.assert_table_can_seat(private.floor_table(p_restaurant_id, p_table_id), p_guest_count);
    insert into table_sessions (restaurant_id, table_id, guest_count) values (p_restaurant_id, p_table_id, p_guest_count)
    returning * into v_session;
  else
    update table_sessions set guest_count = greatest(guest_count, p_guest_count) where id = v_session.id
    returning * into v_session;
  end if;

  -- Nothing is delivered to a table.
  update tabs set total_amount = greatest(total_amount - private.delivery_fee(v_tab), 0) where id = p_tab_id;
  return to_jsonb(private.add_ticket(v_session, p_tab_id));
end $$;
