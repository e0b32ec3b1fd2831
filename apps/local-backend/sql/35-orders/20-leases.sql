-- Edit leases. A device holds at most one, and a tab has at most one holder.
create table pos_tab_edit_occupancy (
  tab_id uuid primary key references tabs on delete cascade,
  restaurant_id uuid not null references restaurants on delete cascade,
  device_id text not null,
  expires_at timestamptz not null
);
create index on pos_tab_edit_occupancy (restaurant_id, device_id);
call private.secure_table('pos_tab_edit_occupancy');
call private.publish_changes('pos_tab_edit_occupancy');

-- Null while the tab is free.
create function private.lease_holder(p_tab tabs) returns text
language sql stable as $$
  select device_id from pos_tab_edit_occupancy
  where tab_id = p_tab.id and expires_at > private.now(p_tab.restaurant_id)
$$;

-- A free tab may be changed without a lease, as the kitchen display and the floor plan do.
create function private.assert_tab_editable(p_tab tabs) returns void
language plpgsql stable as $$
begin
  if p_tab.status <> 'open' then
    raise exception 'This tab is no longer open.';
  end if;
  if private.lease_holder(p_tab) <> coalesce(private.device_id(), '') then
    raise exception 'This tab is active on another device.';
  end if;
end $$;

create function claim_pos_tab_edit(p_tab_id uuid, p_renew_only boolean default false) returns boolean
language plpgsql security definer set search_path = public as $$
declare
  v_tab tabs := private.lock_tab(p_tab_id);
  v_device_id text := private.device_id();
  v_holder text := private.lease_holder(v_tab);
begin
  if v_device_id is null then
    raise exception 'This device is not identified.';
  end if;
  -- The device that closed a tab may never have heard the answer, and has to be able to ask again.
  if v_tab.status <> 'open' then
    return v_tab.status = 'closed' and v_tab.closed_on_device_id is not distinct from v_device_id;
  end if;
  if v_holder <> v_device_id or (p_renew_only and v_holder is null) then
    return false;
  end if;

  -- Two devices may be swapping tabs: a lease that the other is already taking over is left to it.
  delete from pos_tab_edit_occupancy
  where tab_id in (
    select tab_id from pos_tab_edit_occupancy
    where restaurant_id = v_tab.restaurant_id and device_id = v_device_id and tab_id <> p_tab_id
    for update skip locked
  );
  insert into pos_tab_edit_occupancy (tab_id, restaurant_id, device_id, expires_at)
  values (p_tab_id, v_tab.restaurant_id, v_device_id, private.now(v_tab.restaurant_id) + interval '1 minute')
  on conflict (tab_id) do update set device_id = excluded.device_id, expires_at = excluded.expires_at;
  return true;
end $$;

create function release_pos_tab_edit(p_tab_id uuid) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.lock_tab(p_tab_id);
  delete from pos_tab_edit_occupancy where tab_id = p_tab_id and device_id = private.device_id();
end $$;

create function private.drop_lease() returns trigger
language plpgsql as $$
begin
  delete from pos_tab_edit_occupancy where tab_id = new.id;
  return null;
end $$;

create trigger drop_lease after update of status on tabs
  for each row when (new.status <> 'open') execute function private.drop_lease();
