-- How long a stay holds its table. Half-open, so one may start in the minute that another ends.
create function private.busy_span(p_start timestamp, p_duration integer, p_before integer, p_after integer)
returns tsrange
language sql immutable as $$
  select tsrange(p_start - make_interval(mins => p_before), p_start + make_interval(mins => p_duration + p_after))
$$;

create function private.booking_span(p_booking restaurant_reservations) returns tsrange
language sql immutable as $$
  select private.busy_span(
    p_booking.date + p_booking.time, p_booking.duration_minutes, p_booking.buffer_before, p_booking.buffer_after
  )
$$;

create function private.holds_table(p_status text) returns boolean
language sql immutable as $$
  select p_status in ('pending', 'confirmed', 'seated')
$$;

create function private.table_seats(p_table restaurant_tables) returns integer
language sql immutable as $$
  select p_table.seats_top + p_table.seats_right + p_table.seats_bottom + p_table.seats_left
$$;

-- How long a booked party holds a table from the moment that it sits down. One that is late still leaves on time.
create function private.stay_from(p_booking restaurant_reservations, p_seated_at timestamp) returns tsrange
language sql immutable as $$
  select tsrange(p_seated_at, least(
    upper(private.busy_span(date_trunc('minute', p_seated_at), p_booking.duration_minutes, 0, p_booking.buffer_after)),
    greatest(upper(private.booking_span(p_booking)), p_seated_at + interval '1 second')
  ))
$$;

create function private.session_bookings(p_session table_sessions) returns uuid[]
language sql immutable as $$
  select array_remove(p_session.reservation_id || p_session.joined_reservation_ids, null)
$$;

-- All null unless the booking's guests are seated.
create function private.session_of_booking(p_restaurant_id uuid, p_booking_id uuid) returns table_sessions
language sql stable as $$
  select * from table_sessions session
  where restaurant_id = p_restaurant_id and ended_at is null and p_booking_id = any (private.session_bookings(session))
$$;

-- Parties that sit together do not stand in each other's way.
create function private.is_table_reserved(p_table_id uuid, p_span tsrange, p_own_id uuid) returns boolean
language sql stable as $$
  select exists (
    select from restaurant_reservations booking
    where booking.table_id = p_table_id
      and booking.date between lower(p_span)::date - 2 and upper(p_span)::date + 1
      and booking.id is distinct from p_own_id
      and private.holds_table(booking.status)
      and private.booking_span(booking) && p_span
      and (
        booking.status <> 'seated'
        or booking.id <> all (private.session_bookings(private.session_of_booking(booking.restaurant_id, p_own_id)))
      )
  )
$$;

-- From now until the other guests at a table are expected to leave; null when there are none. Those who came without
-- a booking are given the usual 90 minutes.
create function private.occupied_span(p_restaurant_id uuid, p_table_id uuid, p_own_id uuid) returns tsrange
language sql stable as $$
  select tsrange(now, greatest(now + interval '1 second', coalesce(
    (
      select max(upper(private.stay_from(booking, seated_at))) from restaurant_reservations booking
      where booking.id = any (private.session_bookings(session))
    ),
    date_trunc('minute', seated_at) + interval '90 minutes'
  )))
  from private.session_at(p_restaurant_id, p_table_id) session
  join restaurants on restaurants.id = session.restaurant_id
  cross join lateral (values (private.local_now(p_restaurant_id), started_at at time zone timezone)) as clock(now, seated_at)
  where not coalesce(p_own_id = any (private.session_bookings(session)), false)
$$;

-- The experience as it applies to a booking: without buffers unless its type has them. For no id, no rules.
create function private.booking_experience(p_restaurant_id uuid, p_experience_id uuid)
returns reservation_experiences
language plpgsql stable as $$
declare
  v_experience reservation_experiences;
begin
  select * into v_experience from reservation_experiences
  where id = p_experience_id and restaurant_id = p_restaurant_id;
  if not found and p_experience_id is not null then
    raise exception 'This experience no longer exists.';
  end if;
  if v_experience.type is distinct from 'full-availability' then
    v_experience.buffer_before := 0;
    v_experience.buffer_after := 0;
  end if;
  return v_experience;
end $$;

create function private.is_inside_service(p_experience reservation_experiences, p_start timestamp, p_span tsrange)
returns boolean
language plpgsql immutable as $$
declare
  v_overnight boolean := p_experience.service_end < p_experience.service_start;
  -- The small hours belong to the service that began the evening before.
  v_day date := p_start::date - (v_overnight and p_start::time < p_experience.service_end)::integer;
begin
  if p_experience.type = 'preloaded' then
    return exists (
      select from jsonb_to_recordset(p_experience.preloaded_slots) as slot (date date, time time)
      where slot.date + slot.time = p_start
    );
  end if;
  return p_span <@ tsrange(
    v_day + p_experience.service_start, v_day + v_overnight::integer + p_experience.service_end
  );
end $$;

-- Every table of the room, or of all rooms, with the first reason why the party cannot have it.
create function reservation_table_availability(
  p_restaurant_id uuid,
  p_date date,
  p_time time,
  p_party_size integer,
  p_duration integer,
  p_experience_id uuid default null,
  p_room_id uuid default null,
  p_reservation_id uuid default null
)
returns table (id uuid, name text, room_id uuid, room_name text, capacity integer, available boolean, reason text)
language plpgsql stable security definer set search_path = public as $$
declare
  v_experience reservation_experiences;
  v_own restaurant_reservations;
  v_span tsrange;
  v_objection text;
begin
  perform private.assert_access(p_restaurant_id);
  v_experience := private.booking_experience(p_restaurant_id, p_experience_id);
  select * into v_own from restaurant_reservations booking
  where booking.id = p_reservation_id and restaurant_id = p_restaurant_id;
  v_span := private.busy_span(p_date + p_time, p_duration, v_experience.buffer_before, v_experience.buffer_after);
  -- An experience that is offered no more, or at other times, still has its guests.
  v_objection := case
    when p_experience_id is null then null
    when (v_own.experience_id, v_own.date, v_own.time, v_own.party_size)
      = (p_experience_id, p_date, p_time, p_party_size) then null
    when not v_experience.active and p_reservation_id is null then 'Experience is inactive'
    when p_party_size not between v_experience.min_party_size and v_experience.max_party_size
      then 'Outside experience party-size limits'
    when not private.is_inside_service(v_experience, p_date + p_time, v_span) then 'Outside experience booking times'
  end;

  return query
    select t.id, t.name, t.room_id, room.name, private.table_seats(t), verdict.reason is null, verdict.reason
    from restaurant_tables t
    join restaurant_rooms room on room.id = t.room_id
    cross join lateral (
      select case
        when v_objection is not null then v_objection
        when private.table_seats(t) < p_party_size then 'Not enough seats'
        when v_experience.room_ids <> '{}' and t.room_id <> all (v_experience.room_ids)
          then 'Not part of this experience'
        when private.is_table_reserved(t.id, v_span, p_reservation_id) then 'Reserved at this time'
        when private.occupied_span(p_restaurant_id, t.id, p_reservation_id) && v_span then 'Table is occupied'
      end as reason
    ) verdict
    where t.restaurant_id = p_restaurant_id and t.room_id = coalesce(p_room_id, t.room_id)
    order by t.name;
end $$;

-- The smallest table that is free for the booking; null when there is none.
create function private.choose_table(p_booking restaurant_reservations) returns uuid
language sql stable as $$
  select id
  from reservation_table_availability(
    p_booking.restaurant_id, p_booking.date, p_booking.time, p_booking.party_size, p_booking.duration_minutes,
    p_booking.experience_id, p_booking.room_id, p_booking.id
  )
  where available
  order by capacity, room_name, length(name), name
  limit 1
$$;

-- Refuses a booking that its table cannot take.
create function private.assert_table_takes(p_booking restaurant_reservations) returns void
language plpgsql stable as $$
declare
  v_table restaurant_tables;
begin
  select * into v_table from restaurant_tables where id = p_booking.table_id and restaurant_id = p_booking.restaurant_id;
  if not found then
    raise exception 'This table no longer exists.';
  elsif not private.holds_table(p_booking.status) then
    return;
  elsif private.table_seats(v_table) < p_booking.party_size and not p_booking.capacity_override then
    raise exception 'This table does not have enough seats for the party.';
  elsif private.is_table_reserved(v_table.id, private.booking_span(p_booking), p_booking.id) then
    raise exception 'This table is already reserved at that time.';
  end if;
end $$;
