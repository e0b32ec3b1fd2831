-- The session at a booking's table that its party takes over as it arrives: nobody has booked it, and staff have rung up
-- nothing there. The tables were joined for the party, say, or it has ordered by QR before the host greeted it.
create function private.session_awaiting(p_booking restaurant_reservations) returns table_sessions
language sql stable as $$
  select session.* from private.session_at(p_booking.restaurant_id, p_booking.table_id) session
  where private.session_bookings(session) = '{}' and not exists (
    select from tabs where table_session_id = session.id and status <> 'voided'
      and not exists (select from private.qr_table_guests where tab_id = tabs.id)
  )
$$;

create function private.seat_booking(p_restaurant_id uuid, p_command jsonb) returns uuid
language plpgsql as $$
declare
  v_booking restaurant_reservations := private.lock_booking(p_restaurant_id, p_command ->> 'id');
  v_is_prepared boolean;
begin
  perform private.assert_staff(p_restaurant_id, (p_command ->> 'staffId')::uuid, true);
  perform private.assert_register((p_command ->> 'registerId')::uuid, p_restaurant_id);
  if v_booking.status in ('seated', 'completed') then
    -- Another tablet greeted them first.
    return v_booking.id;
  elsif v_booking.status = 'waitlist' then
    raise exception 'Confirm this reservation before seating its guests.';
  elsif not private.holds_table(v_booking.status) and v_booking.status <> 'no-show' then
    -- Another tablet did that. It cannot be confirmed again, so the guests would wait on a retry for ever.
    raise exception 'This reservation has been cancelled. Guests who have come all the same are a walk-in.';
  elsif upper(private.booking_span(v_booking)) < private.local_now(p_restaurant_id) - interval '1 hour' then
    -- A tablet that was offline all evening reports its arrivals the next morning, when nobody sits there any more.
    raise exception 'The time of this reservation is over. Guests who have only just come are a walk-in.';
  end if;

  -- Guests may walk in at one tablet just as another gives them up, and their table with them.
  v_booking.table_id := coalesce(v_booking.table_id, private.choose_table(v_booking));
  if v_booking.table_id is null then
    raise exception 'Assign a table before seating these guests.';
  end if;
  update table_sessions
  set reservation_id = v_booking.id, guest_count = v_booking.party_size, started_at = private.now(p_restaurant_id)
  where id = (private.session_awaiting(v_booking)).id;
  v_is_prepared := found;
  perform private.assert_guests_can_sit(v_booking);

  update restaurant_reservations
  set status = 'seated', running_late = false, table_id = v_booking.table_id
  where id = v_booking.id;
  if not v_is_prepared then
    insert into table_sessions (restaurant_id, table_id, reservation_id, guest_count)
    values (p_restaurant_id, v_booking.table_id, v_booking.id, v_booking.party_size);
  end if;
  return v_booking.id;
end $$;

create function private.assign_booking(p_restaurant_id uuid, p_assignment jsonb) returns uuid
language plpgsql as $$
declare
  v_booking restaurant_reservations := private.lock_booking(p_restaurant_id, p_assignment ->> 'reservationId');
begin
  if v_booking.status not in ('pending', 'confirmed') then
    raise exception 'One of these reservations is no longer waiting for a table.';
  end if;
  v_booking.table_id := p_assignment ->> 'tableId';
  v_booking.capacity_override := coalesce((p_assignment ->> 'oversized')::boolean, false);
  perform private.assert_table_takes(v_booking);

  update restaurant_reservations
  set status = 'confirmed', table_id = v_booking.table_id, capacity_override = v_booking.capacity_override
  where id = v_booking.id;
  return v_booking.id;
end $$;

-- The one write of reservations: a command from a tablet's journal. Answers the bookings that it concerns.
create function apply_pos_reservation_operation(p_restaurant_id uuid, p_operation_id text, p_command jsonb)
returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_answer jsonb;
  v_assignment jsonb;
  v_ids uuid[];
begin
  perform private.assert_access(p_restaurant_id);
  v_answer := private.replayed_answer(p_restaurant_id, 'reservation', p_operation_id);
  if v_answer is not null then
    return v_answer;
  end if;
  -- One operation at a time in each restaurant, so that two cannot both find a table free.
  perform private.take_turn(p_restaurant_id);

  case p_command ->> 'kind'
    when 'save' then
      v_ids := array[private.save_booking(p_restaurant_id, p_command)];
    when 'seat' then
      v_ids := array[private.seat_booking(p_restaurant_id, p_command)];
    when 'assign' then
      for v_assignment in select jsonb_array_elements(p_command -> 'assignments') loop
        v_ids := v_ids || private.assign_booking(p_restaurant_id, v_assignment);
      end loop;
    else
      raise exception 'This reservation change is not supported.';
  end case;

  select coalesce(jsonb_agg(to_jsonb(booking) || jsonb_build_object('customer', to_jsonb(customer))), '[]')
  into v_answer
  from restaurant_reservations booking
  left join lateral (select customer_group from customers where id = booking.customer_id) customer on true
  where booking.id = any (v_ids);
  return private.remember_answer(
    p_restaurant_id, 'reservation', p_operation_id, jsonb_build_object('rows', v_answer, 'tab', null)
  );
end $$;
