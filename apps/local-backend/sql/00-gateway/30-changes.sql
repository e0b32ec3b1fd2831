-- Row changes wait here for the realtime gateway: a notification could not hold a large row.
create unlogged table gateway.changes (
  id bigint generated always as identity primary key,
  tenant_id uuid not null,
  table_name text not null,
  type text not null,
  record jsonb,
  old_record jsonb,
  made_at timestamptz not null default now()
);

-- The trigger's argument names the column that says whose row this is.
create function gateway.record_change() returns trigger
language plpgsql security definer set search_path = public as $$
declare
  v_new jsonb;
  v_old jsonb;
begin
  if current_setting('gateway.unwatched', true) = 'on' then
    return null;
  end if;
  v_new := to_jsonb(new);
  v_old := to_jsonb(old);
  insert into gateway.changes (tenant_id, table_name, type, record, old_record)
  values ((coalesce(v_new, v_old) ->> tg_argv[0])::uuid, tg_table_name, tg_op, v_new, v_old);
  perform pg_notify('gateway_changes', '');
  return null;
end $$;
