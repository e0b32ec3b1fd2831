-- The day whose count or report waits at this register; all null when there is none. A closing count that was begun
-- half an hour ago may never be made there, as when the tablet broke, so from then on it waits at every register. So
-- does a report that nobody has confirmed by the next morning, while no new day is open.
create function private.day_awaiting(p_register_id uuid) returns pos_register_days
language sql stable as $$
  select d.*
  from pos_register_days d
  join pos_registers g on g.restaurant_id = d.restaurant_id
  where g.id = p_register_id and (
    d.cash_register_id = g.id and d.control_sum_stage is not null
    or private.open_register_day_id(d.restaurant_id) is null and d.closed_at <= private.now(d.restaurant_id)
      - case d.control_sum_stage when 'closing' then interval '30 minutes' when 'closeout_summary' then interval '4 hours' end
  )
  order by d.opened_at desc
  limit 1
$$;

create function private.register_status(p_restaurant_id uuid) returns text
language sql stable as $$
  select case when private.open_register_day_id(p_restaurant_id) is null then 'closed' else 'open' end
$$;

-- The stage is the one that waits at the asking register if there is one, else that of the latest day.
create function get_pos_register_state(p_restaurant_id uuid)
returns table (status text, currency text, cash_register_id uuid, control_sum_stage text)
language plpgsql security definer set search_path = public as $$
declare
  v_register_id uuid;
  v_day pos_register_days;
begin
  perform private.assert_access(p_restaurant_id);
  v_register_id := private.calling_register_id(p_restaurant_id);
  v_day := private.day_awaiting(v_register_id);
  if v_day.id is null then
    select * into v_day from pos_register_days d
    where d.restaurant_id = p_restaurant_id and d.control_sum_stage is not null
    order by opened_at desc
    limit 1;
    v_register_id := v_day.cash_register_id;
  end if;
  return query
    select private.register_status(id), r.currency, v_register_id, v_day.control_sum_stage
    from restaurants r
    where id = p_restaurant_id;
end $$;

-- Whether no till has rung up anything, or taken any money, since the day was opened. Guests who pay a
-- link may do so all night.
create function private.is_unused(p_day pos_register_days) returns boolean
language sql stable as $$
  select not exists (select from tabs where register_day_id = p_day.id)
    and not exists (select from payment_transactions where register_day_id = p_day.id and provider <> 'stripe')
$$;

-- Whether the register now has the opening count to do: after its first unlock of the day, and after every
-- repeat of that unlock until the count is in.
create function private.start_day(p_register pos_registers, p_staff_id uuid) returns boolean
language plpgsql as $$
declare
  v_stage text := (private.day_awaiting(p_register.id)).control_sum_stage;
  v_closing_at text;
  v_left_until text;
begin
  if v_stage <> 'opening' then
    raise exception 'This register has a closeout to finish.';
  elsif private.open_register_day_id(p_register.restaurant_id) is not null then
    -- Whoever looked something up after closing time had to open a day and count for it. The next morning begins it anew,
    -- from four o'clock: at midnight a bar may still be waiting for its first guests.
    update pos_register_days register_day
    set control_sum_stage = 'opening', cash_register_id = p_register.id, opening_amount = null
    from restaurants
    where register_day.id = private.open_register_day_id(p_register.restaurant_id) and control_sum_stage is null
      and restaurants.id = restaurant_id
      and (opened_at at time zone timezone - interval '4 hours')::date
        < (private.local_now(restaurant_id) - interval '4 hours')::date
      and private.is_unused(register_day);

    -- It may never be made where the day was opened, as by a PIN typed after closing time. So half an hour after a
    -- register was last asked for it, the next to unlock is.
    update pos_register_days set cash_register_id = p_register.id
    where id = private.open_register_day_id(p_register.restaurant_id) and control_sum_stage = 'opening'
      and (cash_register_id = p_register.id or updated_at <= private.now(restaurant_id) - interval '30 minutes');
    return found;
  end if;

  -- A count under way may still be cancelled. If its tablet is broken, staff have to know that they need not wait for it.
  select g.name, to_char((d.closed_at + interval '31 minutes') at time zone r.timezone, 'HH24:MI')
  into v_closing_at, v_left_until
  from pos_register_days d
  join pos_registers g on g.id = d.cash_register_id
  join restaurants r on r.id = d.restaurant_id
  where d.restaurant_id = p_register.restaurant_id and d.control_sum_stage = 'closing';
  if found then
    raise exception 'The day is being closed at %. Finish or cancel the count there first. If you cannot, unlock here at %.',
      v_closing_at, v_left_until;
  end if;

  -- No number may be drawn while the counters change their names.
  perform private.take_turn(p_register.restaurant_id);
  insert into pos_register_days (restaurant_id, control_sum_stage, cash_register_id, opened_on_register_id, opened_by_staff_id)
  values (p_register.restaurant_id, 'opening', p_register.id, p_register.id, p_staff_id);
  -- The kitchen still has the online orders from before, so the day's numbers go on from theirs.
  update private.counters set name = split_part(name, ':', 1) || ':' || private.open_register_day_id(restaurant_id)
  where restaurant_id = p_register.restaurant_id and split_part(name, ':', 2) = 'next day';
  return true;
end $$;

create function private.close_day(p_register pos_registers, p_staff_id uuid) returns private.staff_event
language plpgsql as $$
begin
  -- A close repeated after a lost answer finds its own count waiting.
  if (private.day_awaiting(p_register.id)).control_sum_stage is distinct from 'closing' then
    update pos_register_days
    set status = 'closed',
        control_sum_stage = 'closing',
        cash_register_id = p_register.id,
        closed_at = private.now(restaurant_id),
        closed_by_staff_id = p_staff_id
    where id = private.open_register_day_id(p_register.restaurant_id);
    if not found then
      return ('Register already closed'::text, 'There is no open register day to close.'::text);
    end if;
  end if;
  return ('Register closed'::text, 'Enter the closing control sum.'::text);
end $$;

-- The newest of a register's requests that has arrived, as the app numbers them: "<run>:<number>".
create table private.register_writers (
  register_id uuid primary key references pos_registers on delete cascade,
  restaurant_id uuid not null references restaurants on delete cascade,
  run text not null,
  number bigint not null,
  arrived_at timestamptz not null default now()
);
create index on private.register_writers (restaurant_id);

-- A request that the app has given up on may still arrive. By then it must neither replace a corrected count nor close
-- the day in the middle of service. One without a number is taken as it comes.
create function private.take_cash_turn(p_register pos_registers) returns void
language plpgsql as $$
declare
  v_stamp text := private.request_header('x-pos-write');
  -- The app awaits an answer for 20 seconds. After a restart its numbers begin anew, and only the time tells.
  v_sent_at timestamptz := private.request_header('x-pos-until')::timestamptz - interval '20 seconds';
begin
  insert into private.register_writers
  select p_register.id, p_register.restaurant_id, split_part(v_stamp, ':', 1), split_part(v_stamp, ':', 2)::bigint
  where v_stamp is not null
  on conflict (register_id) do update set run = excluded.run, number = excluded.number, arrived_at = excluded.arrived_at
  where case
    when register_writers.run = excluded.run then register_writers.number <= excluded.number
    else coalesce(v_sent_at >= register_writers.arrived_at, true)
  end;
  if not found and v_stamp is not null then
    -- A till whose clock is behind, and which still awaits the answer, asks again without a time.
    raise exception 'Something newer has been done at this register.' using errcode = 'PT412';
  end if;
end $$;

-- The first line of whatever changes a register's day.
create function private.begin_cash_action(p_restaurant_id uuid, p_register_id uuid) returns pos_registers
language plpgsql as $$
declare
  v_register pos_registers := private.assert_register(p_register_id, p_restaurant_id);
begin
  if private.is_delegate() then
    raise exception 'Cash drawer and staff shift actions are for restaurant staff.';
  end if;
  perform private.lock_registers(v_register.restaurant_id);
  perform private.take_cash_turn(v_register);
  return v_register;
end $$;

-- Answers the stage that the count was for. Sent again after a lost answer, it replaces the same count. A header says
-- which count staff were asked for: another register may have closed the day since, or reopened it.
create function record_pos_control_sum(p_restaurant_id uuid, p_register_id uuid, p_amount_minor bigint)
returns table (control_sum_stage text)
language plpgsql security definer set search_path = public as $$
declare
  v_asked_for text := private.request_header('x-pos-count');
  v_day pos_register_days;
begin
  perform private.begin_cash_action(p_restaurant_id, p_register_id);
  if coalesce(p_amount_minor, -1) < 0 then
    raise exception 'Enter a valid cash amount.';
  end if;

  v_day := private.day_awaiting(p_register_id);
  if v_day.control_sum_stage = 'closing'
    or v_day.control_sum_stage = 'closeout_summary' and v_day.cash_register_id = p_register_id
  then
    if v_asked_for = 'opening' then
      raise exception 'The day has been closed at another register. Enter its closing control sum.';
    end if;
    update pos_register_days
    set closing_amount = p_amount_minor, control_sum_stage = 'closeout_summary', cash_register_id = p_register_id
    where id = v_day.id;
    return query select 'closing';
    return;
  end if;

  select * into v_day from pos_register_days where id = private.open_register_day_id(p_restaurant_id);
  if v_day.id is null or v_day.cash_register_id <> p_register_id then
    raise exception 'This register has no cash count to record.';
  elsif v_day.cash_register_id is null or v_asked_for = 'closing' then
    -- The register never heard that its closeout was cancelled. Its closing count must not replace the opening one.
    raise exception 'This closeout has been cancelled. Press Cancel to return to the register.';
  end if;
  update pos_register_days
  set opening_amount = p_amount_minor,
      control_sum_stage = null,
      -- A PIN typed after closing time opens a day that nobody uses until it is counted the next morning.
      opened_at = case
        when opening_amount is null and private.is_unused(v_day) then private.now(restaurant_id) else opened_at
      end,
      -- The same count again was not made again.
      opening_counted_at = case
        when opening_amount = p_amount_minor then opening_counted_at else private.now(restaurant_id)
      end
  where id = v_day.id;
  return query select 'opening';
end $$;

create function cancel_pos_closeout(p_restaurant_id uuid, p_register_id uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  v_day pos_register_days;
begin
  perform private.begin_cash_action(p_restaurant_id, p_register_id);
  v_day := private.day_awaiting(p_register_id);
  if v_day.id is null and private.open_register_day_id(p_restaurant_id) is not null then
    -- Cancelled already; only the answer was lost.
    return;
  elsif v_day.control_sum_stage is distinct from 'closing' then
    raise exception 'The closing count has already been saved. Press Next to see the report.';
  end if;

  update pos_register_days
  set status = 'open',
      control_sum_stage = case when opening_amount is null then 'opening' end,
      cash_register_id = case when opening_amount is null then opened_on_register_id end,
      closed_at = null,
      closed_by_staff_id = null
  where id = v_day.id;
end $$;

create function acknowledge_pos_closeout_report(p_restaurant_id uuid, p_register_id uuid) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.begin_cash_action(p_restaurant_id, p_register_id);
  update pos_register_days
  set control_sum_stage = null
  where id = (private.day_awaiting(p_register_id)).id and control_sum_stage = 'closeout_summary';
end $$;
