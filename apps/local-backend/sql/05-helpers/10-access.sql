-- Who may open which restaurant. Every other check is built on this one.
create function private.restaurants_of(p_account_id uuid) returns uuid[]
language plpgsql stable security definer set search_path = public as $$
declare
  v_account record;
begin
  select role, partner_id into v_account from private.accounts where id = p_account_id;
  if v_account.role = 'superadmin' then
    return array(select id from restaurants);
  elsif v_account.role = 'reseller' then
    return array(select id from restaurants where partner_id = v_account.partner_id);
  end if;
  return array(select restaurant_id from private.memberships where account_id = p_account_id);
end $$;

-- The realtime gateway asks this for every watcher, since a deleted row can no longer be put to a policy.
create function gateway.tenants_of(p_user_id uuid) returns uuid[]
language sql stable as $$
  select private.restaurants_of(p_user_id)
$$;

create function private.request_header(p_name text) returns text
language sql stable as $$
  select nullif(nullif(current_setting('request.headers', true), '')::jsonb ->> p_name, '')
$$;

-- The first line of every public function. A null id, as looked up for a missing row, is refused too.
create function private.assert_access(p_restaurant_id uuid) returns void
language plpgsql as $$
begin
  if not coalesce(p_restaurant_id = any (private.restaurants_of(auth.uid())), false) then
    raise exception 'You do not have access to this restaurant.' using errcode = 'insufficient_privilege';
  end if;
end $$;

-- Whether the caller is a support account and not the restaurant's own.
create function private.is_delegate() returns boolean
language plpgsql stable security definer set search_path = public as $$
begin
  return exists (select from private.accounts where id = auth.uid() and role in ('reseller', 'superadmin'));
end $$;

create function private.device_id() returns text
language sql stable as $$
  select private.request_header('x-pos-device-id')
$$;

-- Lets accounts read their own restaurants' rows. Nobody writes a table except through a function.
create procedure private.secure_table(p_table regclass, p_column name default 'restaurant_id')
language plpgsql as $$
begin
  execute format('alter table %s enable row level security', p_table);
  -- As a subquery, the list is worked out once for the statement and not for every row.
  execute format(
    'create policy own_restaurants on %s for select to authenticated
       using (%I = any ((select private.restaurants_of(auth.uid()))::uuid[]))',
    p_table, p_column
  );
  execute format('grant select on %s to authenticated', p_table);
end $$;

-- Sends the table's inserts, updates and deletes to the realtime watches of its restaurant.
create procedure private.publish_changes(p_table regclass)
language plpgsql as $$
begin
  execute format(
    'create trigger publish_changes after insert or update or delete on %s
       for each row execute function gateway.record_change(''restaurant_id'')',
    p_table
  );
end $$;
