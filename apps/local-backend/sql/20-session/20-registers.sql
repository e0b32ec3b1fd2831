-- The register that a call names, which the caller may open. With a restaurant, it must be one of that restaurant's.
create function private.assert_register(p_register_id uuid, p_restaurant_id uuid default null) returns pos_registers
language plpgsql stable as $$
declare
  v_register pos_registers;
begin
  select * into v_register from pos_registers where id = p_register_id;
  perform private.assert_access(coalesce(p_restaurant_id, v_register.restaurant_id));
  if v_register.id is null or v_register.restaurant_id <> p_restaurant_id then
    raise exception 'This register does not belong to the restaurant.';
  end if;
  return v_register;
end $$;

-- The register that the call comes from, or null.
create function private.calling_register_id(p_restaurant_id uuid) returns uuid
language sql stable as $$
  select id from pos_registers
  where restaurant_id = p_restaurant_id
    and device_id in (private.device_id(), private.device_id() || ':review:' || auth.uid())
  order by length(device_id) desc
  limit 1
$$;

-- Registers are numbered, and days opened and closed, by one caller at a time.
create function private.lock_registers(p_restaurant_id uuid) returns void
language sql as $$
  select pg_advisory_xact_lock(hashtextextended('registers:' || p_restaurant_id, 0))
$$;

create function private.register_of_device(p_restaurant_id uuid, p_device_id text) returns pos_registers
language plpgsql as $$
declare
  v_register pos_registers;
begin
  perform private.lock_registers(p_restaurant_id);
  select * into v_register from pos_registers where restaurant_id = p_restaurant_id and device_id = p_device_id;
  if not found then
    insert into pos_registers (restaurant_id, device_id, register_number, name)
    select p_restaurant_id, p_device_id, next.number, 'Register ' || next.number
    from (
      select coalesce(max(register_number), 0) + 1 as number from pos_registers where restaurant_id = p_restaurant_id
    ) next
    returning * into v_register;
  end if;
  return v_register;
end $$;

-- The register that the device remembers, else the one that it was given before, else a new one.
create function assign_pos_register(p_restaurant_id uuid, p_existing_register_id uuid default null)
returns setof pos_registers
language plpgsql security definer set search_path = public as $$
declare
  -- A reviewer's register has no PIN, so it must not be the one that the owner uses on the same device.
  v_device_id text := private.device_id() || coalesce(
    (select ':review:' || id from private.accounts where id = auth.uid() and review_restaurant_id is not null), ''
  );
begin
  perform private.assert_access(p_restaurant_id);
  return query select * from pos_registers where id = p_existing_register_id and restaurant_id = p_restaurant_id;
  if found then
    return;
  elsif v_device_id is null then
    raise exception 'This device did not identify itself.';
  end if;
  return next private.register_of_device(p_restaurant_id, v_device_id);
end $$;

create function rename_pos_register(p_register_id uuid, p_name text) returns text
language plpgsql security definer set search_path = public as $$
declare
  v_name text := btrim(coalesce(p_name, ''));
begin
  perform private.assert_register(p_register_id);
  if length(v_name) not between 1 and 40 then
    raise exception 'A register''s name has 1 to 40 characters.';
  end if;
  update pos_registers set name = v_name where id = p_register_id;
  return v_name;
end $$;

-- Whether the staff PIN is switched off; `p_disabled` sets it first.
create function pos_pin_setting(p_register_id uuid, p_disabled boolean default null) returns boolean
language plpgsql security definer set search_path = public as $$
declare
  v_register pos_registers := private.assert_register(p_register_id);
begin
  if p_disabled <> v_register.pin_disabled then
    if private.is_delegate() then
      raise exception 'Only the owner can change the PIN setting.';
    end if;
    update pos_registers set pin_disabled = p_disabled where id = p_register_id;
  end if;
  return coalesce(p_disabled, v_register.pin_disabled);
end $$;

create function restaurant_team_setting(p_restaurant_id uuid) returns boolean
language plpgsql security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  return (select team_enabled from restaurants where id = p_restaurant_id);
end $$;

create function restaurant_reservations_product_setting(p_restaurant_id uuid) returns boolean
language plpgsql security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  return (select reservations_enabled from restaurants where id = p_restaurant_id);
end $$;
