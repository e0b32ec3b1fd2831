-- The restaurant's own time, used everywhere in place of now() so that a control can move it.
-- Whole milliseconds, which is all that the app can tell apart.
create function private.now(p_restaurant_id uuid) returns timestamptz
language plpgsql stable security definer set search_path = public as $$
begin
  return date_trunc(
    'milliseconds',
    now() + coalesce((select ahead_by from private.clocks where restaurant_id = p_restaurant_id), '0')
  );
end $$;

-- What the clock on the restaurant's wall shows.
create function private.local_now(p_restaurant_id uuid) returns timestamp
language plpgsql stable security definer set search_path = public as $$
begin
  return (select private.now(id) at time zone timezone from restaurants where id = p_restaurant_id);
end $$;

create function private.today(p_restaurant_id uuid) returns date
language sql stable as $$
  select private.local_now(p_restaurant_id)::date
$$;

create function private.set_clock(p_restaurant_id uuid, p_now timestamptz) returns timestamptz
language plpgsql as $$
begin
  insert into private.clocks (restaurant_id, ahead_by)
  values (p_restaurant_id, p_now - now())
  on conflict (restaurant_id) do update set ahead_by = excluded.ahead_by;
  return private.now(p_restaurant_id);
end $$;

create function private.stamp_row() returns trigger
language plpgsql as $$
declare
  v_now timestamptz := private.now(new.restaurant_id);
begin
  if tg_op = 'UPDATE' then
    -- The app takes `updated_at` for the row's revision, so it rises even within one millisecond.
    new.updated_at := greatest(v_now, old.updated_at + interval '1 millisecond');
    return new;
  end if;
  new.created_at := coalesce(new.created_at, v_now);
  new.updated_at := coalesce(new.updated_at, new.created_at);
  if tg_nargs > 0 and to_jsonb(new) ->> tg_argv[0] is null then
    new := jsonb_populate_record(new, jsonb_build_object(tg_argv[0], new.created_at));
  end if;
  return new;
end $$;

-- Keeps `created_at` and `updated_at` by the restaurant's clock, adding them where the table lacks them.
-- `p_start_column` names one more column, such as `opened_at`, that is the creation time unless given.
create procedure private.stamp_times(p_table regclass, p_start_column name default null)
language plpgsql set client_min_messages = warning as $$
begin
  execute format(
    'alter table %s
       add column if not exists created_at timestamptz not null,
       add column if not exists updated_at timestamptz not null',
    p_table
  );
  execute format(
    'create trigger stamp_times before insert or update on %s
       for each row execute function private.stamp_row(%s)',
    p_table, quote_literal(p_start_column)
  );
end $$;
