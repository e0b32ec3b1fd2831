-- Only the web API reads and writes these. A restaurant without a row has the defaults.
create table private.delivery_settings (
  restaurant_id uuid primary key references restaurants on delete cascade,
  -- Hours, switches and lookup modes, as the web API has checked them.
  settings jsonb not null default '{}',
  pricing jsonb,
  -- The pricing is a delivery partner's, and no save changes it.
  pricing_managed boolean not null default false
);

-- A ring around the restaurant, by driving distance. The smallest that holds an address sets its fee.
create table private.delivery_zones (
  restaurant_id uuid not null references restaurants on delete cascade,
  name text not null,
  radius_miles numeric not null check (radius_miles > 0),
  fee_minor integer not null check (fee_minor >= 0),
  primary key (restaurant_id, radius_miles)
);

-- A regular's fee was worked out from these prices. Without it, the next delivery is quoted anew.
create function private.forget_delivery_fees() returns trigger
language plpgsql set search_path = public as $$
begin
  update customers set delivery_fee_amount = null
  where restaurant_id = coalesce(new.restaurant_id, old.restaurant_id) and delivery_fee_amount is not null;
  return null;
end $$;

create trigger forget_delivery_fees after insert or update or delete on private.delivery_zones
  for each row execute function private.forget_delivery_fees();
create trigger forget_delivery_fees after update of pricing on private.delivery_settings
  for each row when (old.pricing is distinct from new.pricing) execute function private.forget_delivery_fees();
-- Until the first save, the zones set the fees.
create trigger forget_zone_fees after insert on private.delivery_settings
  for each row when (new.pricing ->> 'pricing_mode' <> 'zones') execute function private.forget_delivery_fees();

create function private.get_delivery_settings(p_restaurant_id uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  v_restaurant restaurants;
  v_saved private.delivery_settings;
  v_defaults jsonb;
begin
  perform private.assert_access(p_restaurant_id);
  select * into v_restaurant from restaurants where id = p_restaurant_id;
  select * into v_saved from private.delivery_settings where restaurant_id = p_restaurant_id;
  v_defaults := jsonb_build_object(
    'time_format', v_restaurant.time_format,
    'is_manually_closed', false,
    'delivery_enabled', v_restaurant.operating_hours <> '[]',
    'pickup_enabled', v_restaurant.operating_hours <> '[]',
    'delivery_schedule', v_restaurant.operating_hours,
    'pickup_schedule', v_restaurant.operating_hours,
    'auto_accept_delivery_orders', true,
    'auto_accept_pickup_orders', true,
    'customer_address_lookup', 'autocomplete',
    'pos_address_lookup', case v_restaurant.country_code when 'GB' then 'postcode' else 'autocomplete' end
  );
  return jsonb_build_object(
    'settings', v_defaults || coalesce(v_saved.settings, '{}') || jsonb_strip_nulls(jsonb_build_object(
      'pricing', v_saved.pricing,
      'pricingManaged', coalesce(v_saved.pricing_managed, false)
    )),
    'countryCode', v_restaurant.country_code,
    'timezone', v_restaurant.timezone,
    'currency', v_restaurant.currency
  );
end $$;

-- What is left out keeps its value.
create function private.save_delivery_settings(p_restaurant_id uuid, p_settings jsonb, p_pricing jsonb default null)
returns jsonb
language plpgsql security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  insert into private.delivery_settings as saved (restaurant_id, settings, pricing)
  values (p_restaurant_id, p_settings, p_pricing)
  on conflict (restaurant_id) do update
  set settings = saved.settings || excluded.settings,
      pricing = case when saved.pricing_managed then saved.pricing else coalesce(excluded.pricing, saved.pricing) end;
  return private.get_delivery_settings(p_restaurant_id);
end $$;

-- All that a quote depends on, with the zones from the smallest up.
create function private.get_delivery_area(p_restaurant_id uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  return (
    select jsonb_build_object(
      'origin', case when latitude is not null and longitude is not null
        then jsonb_build_object('latitude', latitude, 'longitude', longitude) end,
      'pricing', (select pricing from private.delivery_settings where restaurant_id = p_restaurant_id),
      'zones', (
        select coalesce(jsonb_agg(to_jsonb(zone) order by radius_miles), '[]')
        from private.delivery_zones zone
        where restaurant_id = p_restaurant_id
      )
    )
    from restaurants
    where id = p_restaurant_id
  );
end $$;

-- The website obeys the switches. It ignores the weekly hours, so that the demo can be tried at any time of day.
create function private.assert_takes_online_orders(p_restaurant_id uuid, p_fulfillment_type text) returns void
language plpgsql stable as $$
declare
  v_settings jsonb := (select settings from private.delivery_settings where restaurant_id = p_restaurant_id);
begin
  if v_settings -> 'is_manually_closed' = 'true' then
    raise exception 'The store is closed to online orders.' using errcode = 'PT409';
  elsif v_settings -> format('%s_enabled', p_fulfillment_type) = 'false' then
    raise exception 'The store is not taking % orders.', p_fulfillment_type using errcode = 'PT409';
  end if;
end $$;

-- Whether staff have yet to accept a guest's order, which otherwise prints as it arrives.
create function private.must_be_accepted(p_order orders) returns boolean
language sql stable set search_path = public as $$
  select p_order.status <> 'accepted' and exists (
    select from private.delivery_settings
    where restaurant_id = p_order.restaurant_id
      and settings -> format('auto_accept_%s_orders', p_order.fulfillment_type) = 'false'
  )
$$;
