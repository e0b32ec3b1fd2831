-- A report keeps the figures of the moment it was saved, whatever is refunded afterwards.
create table private.reports (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  register_day_id uuid references pos_register_days on delete cascade,
  source text not null check (source in ('closeout', 'on_demand')),
  report_type text not null check (report_type in ('x', 'z')),
  is_test boolean not null,
  snapshot jsonb not null
);
create unique index one_closeout_report on private.reports (register_day_id) where source = 'closeout';
call private.stamp_times('private.reports');

-- The open day so far; while the restaurant is closed, the last one.
create function private.generate_report(p_restaurant_id uuid, p_is_test boolean, p_kind text, p_request_id uuid)
returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_scope text := concat_ws(':', 'report', p_kind, p_is_test);
  v_answer jsonb;
  v_day pos_register_days;
  v_report private.reports;
begin
  perform private.assert_access(p_restaurant_id);
  v_answer := private.replayed_answer(p_restaurant_id, v_scope, p_request_id::text);
  if v_answer is not null then
    return v_answer;
  end if;

  select * into v_day from pos_register_days where restaurant_id = p_restaurant_id order by opened_at desc limit 1;
  if not found then
    raise exception 'There is nothing to report until the first day has been opened.' using errcode = 'PT409';
  end if;
  insert into private.reports (restaurant_id, register_day_id, source, report_type, is_test, snapshot)
  values (
    p_restaurant_id, v_day.id, 'on_demand', p_kind, p_is_test,
    private.report_figures(v_day, p_is_test) || jsonb_build_object('report_type', p_kind, 'register_name', 'All registers')
  )
  returning * into v_report;

  return private.remember_answer(p_restaurant_id, v_scope, p_request_id::text, jsonb_build_object(
    'id', v_report.id,
    'business_date', v_report.snapshot -> 'business_date',
    'generated_at', v_report.created_at,
    'source', v_report.source,
    'is_test', v_report.is_test,
    'report_type', v_report.report_type,
    'snapshot', v_report.snapshot
  ));
end $$;

-- All of a restaurant's registers share the day, so its closeout is one register's only if no other took money.
create function private.closeout_scope(p_day pos_register_days) returns text
language sql stable as $$
  select case
    when exists (select from private.payments_of_day(p_day) where register_id <> p_day.cash_register_id)
    then 'All registers'
    else (select name from pos_registers where id = p_day.cash_register_id)
  end
$$;

-- The closing count freezes the day's report. One that is sent again changes the count and nothing else.
create function private.freeze_closeout_report() returns trigger
language plpgsql set search_path = public as $$
declare
  -- The count does not say which mode the device is in: a day is a test if all that it took was.
  v_is_test boolean := (select coalesce(bool_and(is_test), false) from private.payments_of_day(new));
  v_figures jsonb := coalesce(
    (select snapshot from private.reports where register_day_id = new.id and source = 'closeout'),
    private.report_figures(new, v_is_test)
  );
  -- Unknown if nobody has counted it, and with it what the drawer should hold.
  v_float bigint := new.opening_amount;
  v_expected bigint := v_float + (v_figures -> 'cash_sales_minor')::bigint - (v_figures -> 'cash_refunds_minor')::bigint;
begin
  insert into private.reports (restaurant_id, register_day_id, source, report_type, is_test, snapshot)
  values (new.restaurant_id, new.id, 'closeout', 'z', v_is_test, v_figures || jsonb_build_object(
    'report_type', 'z',
    'register_name', private.closeout_scope(new),
    'opening_float_minor', v_float,
    -- Cash enters and leaves the drawer only through sales.
    'cash_added_minor', 0,
    'cash_removed_minor', 0,
    'expected_cash_minor', v_expected,
    'actual_cash_minor', new.closing_amount,
    'cash_difference_minor', new.closing_amount - v_expected
  ))
  on conflict (register_day_id) where source = 'closeout' do update set snapshot = excluded.snapshot;
  return null;
end $$;

create trigger freeze_closeout_report after update of closing_amount on pos_register_days
  for each row when (new.closing_amount is not null) execute function private.freeze_closeout_report();

-- The report that waits at this register, else that of the last day that was counted there.
create function get_pos_closeout_report_v2(p_restaurant_id uuid, p_register_id uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_awaiting_id uuid := (private.day_awaiting(p_register_id)).id;
begin
  perform private.assert_register(p_register_id, p_restaurant_id);
  return (
    select snapshot || jsonb_build_object('report_id', report.id, 'generated_at', report.created_at, 'is_test', is_test)
    from private.reports report
    join pos_register_days register_day on register_day.id = report.register_day_id
    where source = 'closeout' and (cash_register_id = p_register_id or register_day_id = v_awaiting_id)
    order by register_day_id = v_awaiting_id desc, opened_at desc
    limit 1
  );
end $$;
