-- Who unlocked and who locked each register.
create table private.register_log (
  id bigint generated always as identity primary key,
  restaurant_id uuid not null references restaurants on delete cascade,
  register_id uuid not null references pos_registers on delete cascade,
  staff_id uuid not null references staff on delete cascade,
  event text not null check (event in ('unlock', 'lock')),
  occurred_at timestamptz not null
);

create function private.log_register_event(p_register pos_registers, p_staff_id uuid, p_event text) returns void
language sql as $$
  insert into private.register_log (restaurant_id, register_id, staff_id, event, occurred_at)
  values (p_register.restaurant_id, p_register.id, p_staff_id, p_event, private.now(p_register.restaurant_id))
$$;

-- Everything that the PIN pad does. No row means that the PIN was not accepted.
create function perform_pos_register_staff_action(
  p_restaurant_id uuid,
  p_register_id uuid,
  p_pin text,
  p_action text default 'unlock',
  p_occurred_at timestamptz default null
) returns table (
  staff_id uuid,
  full_name text,
  role_name text,
  role_color text,
  register_status text,
  day_started boolean,
  attendance_status text,
  event_title text,
  event_message text
)
language plpgsql security definer set search_path = public as $$
declare
  v_register pos_registers := private.begin_cash_action(p_restaurant_id, p_register_id);
  v_now timestamptz := private.now(p_restaurant_id);
  v_at timestamptz := coalesce(p_occurred_at, v_now);
  v_staff_id uuid;
  v_staff staff;
  v_day_started boolean := false;
  v_event private.staff_event;
begin
  if p_pin = '' and v_register.pin_disabled then
    v_staff_id := private.assert_owner_staff(p_restaurant_id);
  else
    v_staff_id := private.try_pin(p_restaurant_id, p_pin);
  end if;
  if v_staff_id is null then
    return;
  end if;
  v_staff := private.assert_staff(p_restaurant_id, v_staff_id);

  if p_action in ('clock_in', 'clock_out', 'toggle_break') then
    if not restaurant_team_setting(p_restaurant_id) then
      raise exception 'Shifts are switched off for this restaurant.';
    -- A few minutes allow for a tablet whose clock runs ahead.
    elsif v_at > v_now + interval '5 minutes' then
      raise exception 'Choose a time that is not in the future.';
    end if;
  end if;

  case p_action
    when 'clock_in' then v_event := private.clock_in(v_staff, v_at);
    when 'clock_out' then v_event := private.clock_out(v_staff, v_at);
    when 'toggle_break' then v_event := private.toggle_break(v_staff, v_now);
    when 'close_register' then v_event := private.close_day(v_register, v_staff_id);
    when 'unlock' then
      -- The PIN pad cannot end a break while shifts are off or the day is closed, so the unlock does. Nor may
      -- the owner's keep everybody from a register without PINs.
      if p_pin = '' or not restaurant_team_setting(p_restaurant_id)
        or private.open_register_day_id(p_restaurant_id) is null
      then
        perform private.end_break((private.open_shift(v_staff_id)).id, v_now);
      end if;
      if private.attendance_status(v_staff_id) = 'on_break' then
        v_event := ('On a break'::text, 'Clock in again to end your break.'::text);
      elsif private.start_day(v_register, v_staff_id) then
        v_day_started := true;
        v_event := ('New day started'::text, 'Enter the opening control sum.'::text);
      else
        perform private.log_register_event(v_register, v_staff_id, 'unlock');
        v_event := ('Staff login'::text, v_staff.full_name);
      end if;
    else raise exception 'That is not an action of the register.';
  end case;

  return query
    select card.*, private.register_status(p_restaurant_id), v_day_started, private.attendance_status(v_staff_id),
           v_event.title, v_event.message
    from private.staff_card(v_staff_id) card;
end $$;

create function lock_pos_register_staff(p_restaurant_id uuid, p_register_id uuid, p_staff_id uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  v_register pos_registers := private.assert_register(p_register_id, p_restaurant_id);
begin
  perform private.assert_staff(p_restaurant_id, p_staff_id);
  perform private.log_register_event(v_register, p_staff_id, 'lock');
end $$;
