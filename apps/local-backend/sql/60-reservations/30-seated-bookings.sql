-- A seated booking and its open table session keep each other in step.

-- Whatever time was booked, the guests take the table from now.
create function private.assert_guests_can_sit(p_booking restaurant_reservations) returns void
language plpgsql stable as $$
begin
  -- The app knows this refusal by its words.
  if private.occupied_span(p_booking.restaurant_id, p_booking.table_id, p_booking.id) is not null then
    raise exception 'This table already has seated guests.';
  end if;
  perform private.assert_table_can_seat(
    private.floor_table(p_booking.restaurant_id, p_booking.table_id), 0, p_booking.id
  );
end $$;

-- Called with a seated booking as it was, and as a save has just left it.
create function private.update_booking_session(p_old restaurant_reservations, p_new restaurant_reservations)
returns void
language plpgsql as $$
declare
  v_session table_sessions := private.session_of_booking(p_new.restaurant_id, p_new.id);
  v_others uuid[] := array_remove(private.session_bookings(v_session), p_new.id);
begin
  if v_session.id is null then
    return;
  elsif p_new.status <> 'seated' then
    -- Those who have joined them stay, and so do guests who had ordered by QR, if it was not they who had booked.
    if v_others <> '{}' or private.holds_table(p_new.status)
      and exists (select from private.qr_table_guests where session_id = v_session.id)
    then
      update table_sessions set reservation_id = v_others[1], joined_reservation_ids = v_others[2:] where id = v_session.id;
    else
      perform private.end_session(v_session);
    end if;
    return;
  end if;

  if p_new.table_id <> p_old.table_id then
    -- Whoever has joined them comes along, and gives up their table.
    perform private.assert_guests_can_sit(p_new);
    perform private.keep_session_at(v_session.id, p_new.table_id);
  end if;
  update table_sessions
  set guest_count = p_new.party_size + case when v_others = '{}' then 0 else greatest(guest_count - p_old.party_size, 0) end
  where id = v_session.id and p_new.party_size <> p_old.party_size;
end $$;

-- The other way round: guests who leave complete their bookings, and guests who give up a table take its booking along.
create function private.follow_session() returns trigger
language plpgsql as $$
begin
  -- Guests may have paid by QR before staff greeted them.
  update orders set customer_id = private.session_customer(new.id)
  where table_session_id = new.id and customer_id is null and payment_status <> 'not_paid';
  if new.ended_at is not null then
    update restaurant_reservations set status = 'completed'
    where id = any (private.session_bookings(new)) and status = 'seated';
  else
    update restaurant_reservations set table_id = new.table_id
    where id = any (private.session_bookings(new))
      and status = 'seated'
      and not coalesce(table_id = any (new.table_id || new.joined_table_ids), false);
  end if;
  return null;
end $$;

create trigger carry_booking after update of reservation_id, ended_at, table_id, joined_table_ids on table_sessions
  for each row when (old.ended_at is null and new.reservation_id is not null)
  execute function private.follow_session();

create function private.session_customer(p_session_id uuid) returns uuid
language sql stable as $$
  select customer_id from table_sessions session join restaurant_reservations booking on booking.id = reservation_id
  where session.id = p_session_id
$$;

-- What is paid at a table counts for the guest who booked it.
create function private.credit_booked_guest() returns trigger
language plpgsql as $$
begin
  new.customer_id := private.session_customer(new.table_session_id);
  return new;
end $$;

create trigger credit_booked_guest before update of payment_status on orders
  for each row when (new.table_session_id is not null and new.customer_id is null and new.payment_status = 'payment_confirmed')
  execute function private.credit_booked_guest();
