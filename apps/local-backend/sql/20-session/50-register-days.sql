-- The day whose count or report waits at this register; all null when there is none. A tablet may break in the middle
-- of it, so what has waited for half an hour waits at every register, until a new day is opened. An opening count does so
-- only until the first sale at a till: from then on the drawer holds more than its float, and guests would have to wait.
create function private.day_awaiting(p_register_id uuid) returns pos_register_days
language sql stable as $$
  select d.*
  from pos_register_days d
  join pos_registers g on g.restaurant_id = d.restaurant_id
  where g.id = p_register_id and d.control_sum_stage is not null and (
    d.cash_register_id = g.id
    or d.updated_at <= private.now(d.restaurant_id) - interval '30 minutes'
      and d.opened_at = (select max(opened_at) from pos_register_days where restaurant_id = d.restaurant_id)
      and (d.control_sum_stage <> 'opening' or not exists (
        select from payment_transactions where register_day_id = d.id and provider <> 'stripe'
      ))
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

-- Whether the register now has the opening count to do: after its first unlock of the day, and after every
-- repeat of that unlock until the count is in.
create function private.start_day(p_register pos_registers, p_staff_id uuid) returns boolean
language plpgsql as $$
declare
  v_awaiting pos_register_days := private.day_awaiting(p_register.id);
  v_closing_at text;
begin
  if v_awaiting.control_sum_stage = 'opening' then
    update pos_register_days set cash_register_id = p_register.id where id = v_awaiting.id;
    return true;
  elsif v_awaiting.control_sum_stage is not null then
    raise exception 'This register has a closeout to finish.';
  elsif private.open_register_day_id(p_register.restaurant_id) is not null then
    return false;
  end if;

  -- A count under way may still be cancelled.
  select g.name into v_closing_at
  from pos_register_days d
  join pos_registers g on g.id = d.cash_register_id
  where d.restaurant_id = p_register.restaurant_id and d.control_sum_stage = 'closing';
  if found then
    raise exception 'The day is being closed at %. Finish or cancel the count there first.', v_closing_at;
  end if;

  insert into pos_register_days (restaurant_id, control_sum_stage, cash_register_id, opened_on_register_id, opened_by_staff_id)
  values (p_register.restaurant_id, 'opening', p_register.id, p_register.id, p_staff_id);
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
  return v_register;
end $$;

-- Answers the stage that the count was for. Sent again after a lost answer, it replaces the same count.
create function record_pos_control_sum(p_restaurant_id uuid, p_register_id uuid, p_amount_minor bigint)
returns table (control_sum_stage text)
language plpgsql security definer set search_path = public as $$
declare
  v_day pos_register_days;
begin
  perform private.begin_cash_action(p_restaurant_id, p_register_id);
  if coalesce(p_amount_minor, -1) < 0 then
    raise exception 'Enter a valid cash amount.';
  end if;

  v_day := private.day_awaiting(p_register_id);
  if v_day.control_sum_stage in ('closing', 'closeout_summary') then
    update pos_register_days
    set closing_amount = p_amount_minor, control_sum_stage = 'closeout_summary', cash_register_id = p_register_id
    where id = v_day.id;
    return query select 'closing';
    return;
  elsif v_day.id is null then
    select * into v_day from pos_register_days where id = private.open_register_day_id(p_restaurant_id);
    if v_day.id is not null and v_day.cash_register_id is null then
      -- The register never heard that its closeout was cancelled. Its closing count must not replace the opening one.
      raise exception 'This closeout has been cancelled. Press Cancel to return to the register.';
    elsif v_day.cash_register_id is distinct from p_register_id then
      raise exception 'This register has no cash count to record.';
    end if;
  end if;
  update pos_register_days
  set opening_amount = p_amount_minor, control_sum_stage = null, cash_register_id = p_register_id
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
