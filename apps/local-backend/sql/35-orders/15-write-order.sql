-- A request that the app has given up on may still arrive, after newer ones. So each run of the app numbers what it
-- sends about a tab, as "<run>:<number>" in a header. A request without the header is taken as it comes.
create table private.tab_writers (
  tab_id uuid primary key references tabs on delete cascade,
  restaurant_id uuid not null references restaurants on delete cascade,
  -- The run that claimed the tab last, and the newest of its requests that has arrived.
  run text not null,
  number bigint not null
);

create function private.calling_writer(p_tab tabs) returns setof private.tab_writers
language sql stable as $$
  select p_tab.id, p_tab.restaurant_id, split_part(stamp, ':', 1), split_part(stamp, ':', 2)::bigint
  from private.request_header('x-pos-write') stamp
  where stamp is not null
$$;

-- Whatever an earlier holder of the lease still has on its way no longer counts.
create function private.become_writer(p_tab tabs) returns void
language sql as $$
  insert into private.tab_writers select * from private.calling_writer(p_tab)
  on conflict (tab_id) do update set run = excluded.run, number = excluded.number
  where tab_writers.run <> excluded.run
$$;

-- Refuses a change of a locked draft that a newer one has overtaken.
create function private.take_write_turn(p_tab tabs) returns void
language plpgsql as $$
begin
  insert into private.tab_writers select * from private.calling_writer(p_tab)
  on conflict (tab_id) do update set number = excluded.number
  where tab_writers.run = excluded.run and tab_writers.number <= excluded.number;
  if not found and private.request_header('x-pos-write') is not null then
    raise exception 'This order has been changed in the meantime. Check it and try again.';
  end if;
end $$;

-- The same for what any device may do without the lease, which only a newer request of its own can overtake.
create function private.assert_not_overtaken(p_tab tabs) returns void
language plpgsql stable as $$
begin
  if exists (
    select from private.tab_writers writer join private.calling_writer(p_tab) caller using (tab_id, run)
    where writer.number > caller.number
  ) then
    raise exception 'This order has been changed in the meantime. Check it and try again.';
  end if;
end $$;

-- A till names the total on its screen in a header too, and nothing else is fired or charged.
create function private.assert_total_shown(p_total integer) returns void
language plpgsql stable as $$
begin
  if private.request_header('x-pos-shown-total')::bigint <> p_total then
    raise exception 'The total of this order has changed. Reopen it to see the new total.';
  end if;
end $$;
