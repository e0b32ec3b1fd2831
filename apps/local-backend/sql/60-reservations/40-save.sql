-- Takes the id as text, because a tablet may send one that it made up itself.
create function private.lock_booking(p_restaurant_id uuid, p_id text) returns restaurant_reservations
language plpgsql as $$
declare
  v_booking restaurant_reservations;
begin
  select * into v_booking from restaurant_reservations
  where restaurant_id = p_restaurant_id and id = substring(p_id from '^[0-9a-f-]{36}$')::uuid
  for no key update;
  if not found then
    raise exception 'This reservation no longer exists.';
  end if;
  return v_booking;
end $$;

-- The customer that the booking names, or the one with its phone number, who is created when new.
create function private.booking_customer(p_booking restaurant_reservations) returns uuid
language plpgsql as $$
declare
  -- As typed for a walk-in, often with the zero that a number has inside its country.
  v_phone text := regexp_replace(regexp_replace(p_booking.guest_phone, '[ ()-]', '', 'g'), '^\+(44|46)0', '+\1');
  v_id uuid;
begin
  select id into v_id from customers where id = p_booking.customer_id and restaurant_id = p_booking.restaurant_id;
  if found or v_phone !~ '^\+[1-9][0-9]{7,14}$' then
    return v_id;
  end if;
  insert into customers (restaurant_id, phone_e164, full_name, email)
  values (
    -- The app's name for guests who gave none.
    p_booking.restaurant_id, v_phone, nullif(p_booking.guest_name, 'Walk Walkinson'), nullif(p_booking.guest_email, '')
  )
  on conflict (restaurant_id, phone_e164) where phone_e164 <> '' do update
    set full_name = coalesce(customers.full_name, excluded.full_name),
        email = coalesce(customers.email, excluded.email)
  returning id into v_id;
  return v_id;
end $$;

-- The booking as the command wants it, checked in itself. `p_old` is all null for a new one.
create function private.booking_as_saved(p_restaurant_id uuid, p_old restaurant_reservations, p_command jsonb)
returns restaurant_reservations
language plpgsql as $$
declare
  v_new restaurant_reservations := jsonb_populate_record(p_old, (p_command -> 'input') - 'id');
  v_experience reservation_experiences := private.booking_experience(p_restaurant_id, v_new.experience_id);
begin
  v_new.restaurant_id := p_restaurant_id;
  v_new.guest_name := btrim(v_new.guest_name);
  v_new.buffer_before := v_experience.buffer_before;
  v_new.buffer_after := v_experience.buffer_after;
  v_new.capacity_override := coalesce((p_command ->> 'override')::boolean, false);
  v_new.running_late := coalesce(v_new.running_late, false) and v_new.status = 'confirmed';
  v_new.room_id := (select id from restaurant_rooms where id = v_new.room_id and restaurant_id = p_restaurant_id);
  if v_new.status = 'no-show' then
    v_new.table_id := null;
    v_new.short_seating := null;
  elsif v_new.status = 'seated' then
    -- The tablet may not have heard yet which table they were given.
    v_new.table_id := coalesce(v_new.table_id, p_old.table_id);
  end if;

  if coalesce(v_new.guest_name, '') = '' then
    raise exception 'Enter a guest name.';
  elsif v_new.date + v_new.time is null then
    raise exception 'Choose a valid date and time.';
  elsif not coalesce(v_new.party_size >= 1 and v_new.duration_minutes between 1 and 1440, false) then
    raise exception 'Choose a valid party size and duration.';
  elsif v_new.status = 'seated' and p_old.status is distinct from 'seated' then
    raise exception 'These guests have not been seated.';
  end if;
  return v_new;
end $$;

-- Everything that decides whether a table can take a booking. Guests who have sat down early are in nobody's way later.
create function private.table_claim(p_booking restaurant_reservations) returns text
language sql stable as $$
  select row(
    p_booking.table_id, p_booking.date, p_booking.time, p_booking.duration_minutes, p_booking.experience_id,
    p_booking.party_size, p_booking.capacity_override, private.holds_table(p_booking.status), p_booking.status = 'seated'
  )::text
$$;

create function private.save_booking(p_restaurant_id uuid, p_command jsonb) returns uuid
language plpgsql as $$
declare
  v_old restaurant_reservations;
  v_new restaurant_reservations;
begin
  if p_command ->> 'id' is not null then
    v_old := private.lock_booking(p_restaurant_id, p_command ->> 'id');
    if v_old.updated_at <> (p_command ->> 'expected')::timestamptz then
      raise exception 'This reservation was changed on another device.';
    end if;
  else
    -- One draft makes one booking, however often it is saved.
    select * into v_old from restaurant_reservations
    where restaurant_id = p_restaurant_id and pos_request_id = p_command #>> '{input,pos_request_id}';
    if found then
      return v_old.id;
    end if;
  end if;

  v_new := private.booking_as_saved(p_restaurant_id, v_old, p_command);
  v_new.id := coalesce(v_old.id, gen_random_uuid());
  if v_new.table_id is null and (p_command #>> '{input,auto_assign}')::boolean then
    v_new.table_id := private.choose_table(v_new);
  end if;
  -- A table that has since lost a seat, or a buffer that has since grown, must not stop a change of notes.
  if private.table_claim(v_new) = private.table_claim(v_old) then
    v_new.buffer_before := v_old.buffer_before;
    v_new.buffer_after := v_old.buffer_after;
  elsif v_new.table_id is not null then
    perform private.assert_table_takes(v_new);
  end if;
  v_new.customer_id := private.booking_customer(v_new);

  insert into restaurant_reservations (
    id, restaurant_id, pos_request_id, source, status, running_late,
    customer_id, guest_name, guest_phone, guest_email, party_size,
    experience_id, date, time, duration_minutes, buffer_before, buffer_after, short_seating,
    room_id, table_id, capacity_override, seating, occasion, occasion_type, allergies, notes
  ) values (
    v_new.id, p_restaurant_id, v_new.pos_request_id, v_new.source, v_new.status, v_new.running_late,
    v_new.customer_id, v_new.guest_name, v_new.guest_phone, v_new.guest_email, v_new.party_size,
    v_new.experience_id, v_new.date, v_new.time, v_new.duration_minutes,
    v_new.buffer_before, v_new.buffer_after, v_new.short_seating,
    v_new.room_id, v_new.table_id, v_new.capacity_override,
    v_new.seating, v_new.occasion, v_new.occasion_type, v_new.allergies, v_new.notes
  )
  on conflict (id) do update set (
    status, running_late, customer_id, guest_name, guest_phone, guest_email, party_size,
    experience_id, date, time, duration_minutes, buffer_before, buffer_after, short_seating,
    room_id, table_id, capacity_override, seating, occasion, occasion_type, allergies, notes
  ) = (
    excluded.status, excluded.running_late, excluded.customer_id,
    excluded.guest_name, excluded.guest_phone, excluded.guest_email, excluded.party_size,
    excluded.experience_id, excluded.date, excluded.time, excluded.duration_minutes,
    excluded.buffer_before, excluded.buffer_after, excluded.short_seating,
    excluded.room_id, excluded.table_id, excluded.capacity_override,
    excluded.seating, excluded.occasion, excluded.occasion_type, excluded.allergies, excluded.notes
  )
  returning * into v_new;

  if v_old.status = 'seated' then
    perform private.update_booking_session(v_old, v_new);
  end if;
  return v_new.id;
end $$;
