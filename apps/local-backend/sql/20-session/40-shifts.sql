-- What the PIN pad shows for an action. The app compares some of these texts, so they change together with it.
create type private.staff_event as (title text, message text);

create table private.shifts (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  staff_id uuid not null references staff on delete cascade,
  clocked_in_at timestamptz not null,
  clocked_out_at timestamptz check (clocked_out_at >= clocked_in_at)
);
create unique index one_open_shift on private.shifts (staff_id) where clocked_out_at is null;

create table private.shift_breaks (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  shift_id uuid not null references private.shifts on delete cascade,
  started_at timestamptz not null,
  ended_at timestamptz
);
create unique index one_open_break on private.shift_breaks (shift_id) where ended_at is null;

create function private.open_shift(p_staff_id uuid) returns private.shifts
language sql stable as $$
  select * from private.shifts where staff_id = p_staff_id and clocked_out_at is null
$$;

create function private.attendance_status(p_staff_id uuid) returns text
language sql stable as $$
  select case
    when shift.id is null then 'clocked_out'
    when exists (select from private.shift_breaks where shift_id = shift.id and ended_at is null) then 'on_break'
    else 'clocked_in'
  end
  from private.open_shift(p_staff_id) shift
$$;

-- With the date, unless it is today's: a shift that nobody ended yesterday must not read like today's.
create function private.clock_text(p_restaurant_id uuid, p_at timestamptz) returns text
language sql stable as $$
  select to_char(local_at, case time_format when '12h' then 'FMHH12:MI AM' else 'HH24:MI' end)
    || case when local_at::date = private.today(id) then '' else to_char(local_at, '" on "FMDD Mon') end
  from restaurants, lateral (select p_at at time zone timezone) as local(local_at)
  where id = p_restaurant_id
$$;

-- Whether there was a break to end.
create function private.end_break(p_shift_id uuid, p_at timestamptz) returns boolean
language plpgsql as $$
begin
  update private.shift_breaks set ended_at = greatest(p_at, started_at)
  where shift_id = p_shift_id and ended_at is null;
  return found;
end $$;

-- Clocking in is also how a break ends.
create function private.clock_in(p_staff staff, p_at timestamptz) returns private.staff_event
language plpgsql as $$
declare
  v_shift private.shifts := private.open_shift(p_staff.id);
begin
  if private.end_break(v_shift.id, p_at) then
    return ('Break ended'::text, p_staff.full_name);
  elsif v_shift.id is not null then
    return (
      'Already clocked in'::text,
      format('%s since %s', p_staff.full_name, private.clock_text(p_staff.restaurant_id, v_shift.clocked_in_at))
    );
  elsif exists (select from private.shifts where staff_id = p_staff.id and clocked_out_at > p_at) then
    raise exception 'Choose a time after the end of your last shift.';
  end if;
  insert into private.shifts (restaurant_id, staff_id, clocked_in_at) values (p_staff.restaurant_id, p_staff.id, p_at);
  return ('Clocked in'::text, format('%s at %s', p_staff.full_name, private.clock_text(p_staff.restaurant_id, p_at)));
end $$;

create function private.clock_out(p_staff staff, p_at timestamptz) returns private.staff_event
language plpgsql as $$
declare
  v_shift private.shifts := private.open_shift(p_staff.id);
begin
  if v_shift.id is null then
    return ('Already clocked out'::text, p_staff.full_name);
  elsif p_at < v_shift.clocked_in_at then
    raise exception 'Choose a time after the start of your shift, %.',
      private.clock_text(p_staff.restaurant_id, v_shift.clocked_in_at);
  end if;
  perform private.end_break(v_shift.id, p_at);
  update private.shifts set clocked_out_at = p_at where id = v_shift.id;
  return ('Clocked out'::text, format('%s at %s', p_staff.full_name, private.clock_text(p_staff.restaurant_id, p_at)));
end $$;

create function private.toggle_break(p_staff staff, p_at timestamptz) returns private.staff_event
language plpgsql as $$
declare
  v_shift private.shifts := private.open_shift(p_staff.id);
begin
  if v_shift.id is null then
    raise exception 'Clock in before taking a break.';
  elsif private.end_break(v_shift.id, p_at) then
    return ('Break ended'::text, p_staff.full_name);
  end if;
  insert into private.shift_breaks (restaurant_id, shift_id, started_at) values (p_staff.restaurant_id, v_shift.id, p_at);
  return ('Break started'::text, p_staff.full_name);
end $$;
