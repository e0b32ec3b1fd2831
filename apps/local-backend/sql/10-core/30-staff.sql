create table staff_roles (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  name text not null,
  color text not null,
  unique (restaurant_id, name)
);
call private.secure_table('staff_roles');

-- The app can read every column, so nothing secret belongs here.
create table staff (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  role_id uuid references staff_roles,
  -- Set for those who also sign in with an account: the owner, and delegates.
  account_id uuid references private.accounts on delete set null,
  first_name text not null,
  last_name text not null default '',
  full_name text generated always as (btrim(first_name || ' ' || last_name)) stored,
  is_owner boolean not null default false,
  is_active boolean not null default true,
  unique (restaurant_id, account_id)
);
call private.secure_table('staff');
call private.stamp_times('staff');

-- The staff member that a call names, who must work at this restaurant. Only what is done already may still come from
-- somebody who was removed today, perhaps while signed in: by the time it is recorded, a guest's money has been taken,
-- or guests are at their table.
create function private.assert_staff(p_restaurant_id uuid, p_staff_id uuid, p_is_done boolean default false)
returns staff
language plpgsql stable as $$
declare
  v_staff staff;
begin
  select * into v_staff from staff
  where id = p_staff_id and restaurant_id = p_restaurant_id
    and (is_active or p_is_done and updated_at > private.now(p_restaurant_id) - interval '12 hours');
  if not found then
    raise exception 'This staff member is not active at this restaurant.';
  end if;
  return v_staff;
end $$;
