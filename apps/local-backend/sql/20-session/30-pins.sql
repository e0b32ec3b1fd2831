create table private.staff_pins (
  staff_id uuid primary key references staff on delete cascade,
  restaurant_id uuid not null references restaurants on delete cascade,
  pin_hash text not null
);
create index on private.staff_pins (restaurant_id);

-- Wrong PINs are counted for each tablet's sign-in, so that guessing at one till does not stop service at the others.
-- Reviewers and delegates can sign in again at will, so theirs are counted for the account.
create function private.pin_subject(p_restaurant_id uuid) returns text
language sql stable as $$
  select concat_ws(':', 'pin', p_restaurant_id, case
    when role = 'owner' and review_restaurant_id is null
    then current_setting('request.jwt.claims')::jsonb ->> 'session_id'
    else id::text
  end)
  from private.accounts where id = auth.uid()
$$;

create function private.staff_with_pin(p_restaurant_id uuid, p_pin text) returns uuid
language sql stable as $$
  select s.id
  from private.staff_pins p
  join staff s on s.id = p.staff_id and s.is_active
  where p.restaurant_id = p_restaurant_id and private.secret_matches(p_pin, p.pin_hash)
$$;

create function private.set_staff_pin(p_staff_id uuid, p_pin text) returns void
language plpgsql as $$
declare
  v_restaurant_id uuid := (select restaurant_id from staff where id = p_staff_id);
begin
  if p_pin !~ '^[0-9]{4}$' then
    raise exception 'A PIN has four digits.';
  elsif private.staff_with_pin(v_restaurant_id, p_pin) <> p_staff_id then
    raise exception 'A team member already uses that PIN. Choose another.';
  end if;
  insert into private.staff_pins values (p_staff_id, v_restaurant_id, private.hash_secret(p_pin))
  on conflict (staff_id) do update set pin_hash = excluded.pin_hash;
end $$;

-- The staff member whose PIN this is, or null. With `p_only_staff_id`, anybody else's PIN is a wrong one.
create function private.try_pin(p_restaurant_id uuid, p_pin text, p_only_staff_id uuid default null) returns uuid
language plpgsql as $$
declare
  v_now timestamptz := private.now(p_restaurant_id);
  v_subject text := private.pin_subject(p_restaurant_id);
  v_staff_id uuid;
begin
  if not private.may_guess(v_subject, v_now) then
    return null;
  end if;
  v_staff_id := private.staff_with_pin(p_restaurant_id, p_pin);
  if v_staff_id = coalesce(p_only_staff_id, v_staff_id) then
    return v_staff_id;
  end if;
  perform private.count_wrong_guess(v_subject, v_now);
  return null;
end $$;

create function get_pos_pin_retry_after_seconds(p_restaurant_id uuid) returns integer
language plpgsql security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  return private.seconds_until_next_guess(private.pin_subject(p_restaurant_id), private.now(p_restaurant_id));
end $$;

-- The staff record of the account that is signed in.
create function private.assert_owner_staff(p_restaurant_id uuid) returns uuid
language plpgsql stable as $$
declare
  v_staff_id uuid;
begin
  perform private.assert_access(p_restaurant_id);
  select id into v_staff_id
  from staff
  where restaurant_id = p_restaurant_id and account_id = auth.uid() and is_owner and is_active;
  if not found then
    raise exception 'Only the restaurant''s owner can do this.';
  end if;
  return v_staff_id;
end $$;

-- Whether the owner still has to set a PIN; `p_pin` sets it first. It never replaces one, and refuses the right PIN
-- as it does any other: a refusal cannot be counted, so this would be a way to guess at it.
create function setup_pos_owner_pin(p_restaurant_id uuid, p_pin text default null) returns boolean
language plpgsql security definer set search_path = public as $$
declare
  v_staff_id uuid := private.assert_owner_staff(p_restaurant_id);
  v_is_missing boolean := not exists (select from private.staff_pins where staff_id = v_staff_id);
begin
  if p_pin is null then
    return v_is_missing;
  elsif not v_is_missing then
    raise exception 'The owner PIN has already been set. Enter that PIN to continue.';
  end if;
  perform private.set_staff_pin(v_staff_id, p_pin);
  return false;
end $$;

create function verify_pos_admin_pin(p_restaurant_id uuid, p_pin text) returns boolean
language plpgsql security definer set search_path = public as $$
begin
  return private.try_pin(p_restaurant_id, p_pin, private.assert_owner_staff(p_restaurant_id)) is not null;
end $$;

-- A delegate's work is recorded under a staff record of its own, made on the first visit.
create function private.delegate_staff(p_restaurant_id uuid) returns uuid
language plpgsql as $$
declare
  v_account private.accounts;
  v_role_id uuid;
  v_staff_id uuid;
begin
  select * into v_account from private.accounts where id = auth.uid();
  insert into staff_roles (restaurant_id, name, color)
  values (p_restaurant_id, initcap(v_account.role), '#6B7280')
  on conflict (restaurant_id, name) do update set name = excluded.name
  returning id into v_role_id;

  insert into staff (restaurant_id, account_id, role_id, first_name)
  values (p_restaurant_id, v_account.id, v_role_id, coalesce(nullif(v_account.full_name, ''), initcap(v_account.role)))
  on conflict (restaurant_id, account_id) do update set role_id = excluded.role_id
  returning id into v_staff_id;
  return v_staff_id;
end $$;

-- No row for a PIN that is not accepted. Only a delegate gets by with an empty one.
create function verify_staff_pos_pin(p_restaurant_id uuid, p_pin text)
returns table (staff_id uuid, full_name text, role_name text, role_color text)
language plpgsql security definer set search_path = public as $$
declare
  v_staff_id uuid;
begin
  perform private.assert_access(p_restaurant_id);
  if p_pin = '' and private.is_delegate() then
    v_staff_id := private.delegate_staff(p_restaurant_id);
  else
    v_staff_id := private.try_pin(p_restaurant_id, p_pin);
  end if;
  return query select * from private.staff_card(v_staff_id);
end $$;

create function private.staff_card(p_staff_id uuid)
returns table (staff_id uuid, full_name text, role_name text, role_color text)
language sql stable as $$
  select s.id, s.full_name, coalesce(r.name, 'Staff'), coalesce(r.color, '#6B7280')
  from staff s
  left join staff_roles r on r.id = s.role_id
  where s.id = p_staff_id and s.is_active
$$;
