-- Checks the details of a pickup or delivery, and remembers its customer for the next call. Answers their id.
create function private.learn_customer(p_restaurant_id uuid, p_type text, p_details jsonb) returns uuid
language plpgsql as $$
declare
  v_phone text := p_details ->> 'phone';
  v_name text := nullif(btrim(p_details ->> 'name'), '');
  v_fee integer := (p_details ->> 'deliveryFeeMinor')::integer;
  v_id uuid;
begin
  if p_type not in ('pickup', 'delivery') then
    return null;
  end if;
  if coalesce(v_phone, '') !~ '^\+[1-9][0-9]{7,14}$' then
    raise exception 'Enter a phone number with its country code.';
  end if;
  if p_type = 'delivery' and (v_name is null or coalesce(btrim(p_details ->> 'address'), '') = '') then
    raise exception 'Enter the customer name, phone number and delivery address.';
  end if;
  if v_fee < 0 then
    raise exception 'The delivery fee cannot be negative.';
  end if;

  insert into customers (restaurant_id, phone_e164, full_name) values (p_restaurant_id, v_phone, v_name)
  on conflict (restaurant_id, phone_e164) where phone_e164 <> ''
    do update set full_name = coalesce(excluded.full_name, customers.full_name)
  returning id into v_id;
  if p_type = 'delivery' then
    update customers
    set address = p_details ->> 'address',
        delivery_instructions = coalesce(p_details ->> 'instructions', ''),
        delivery_fee_amount = v_fee
    where id = v_id;
  end if;
  return v_id;
end $$;

create function lookup_pos_delivery_customer(p_restaurant_id uuid, p_phone text) returns jsonb
language plpgsql stable security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  return (
    select jsonb_strip_nulls(jsonb_build_object(
      'name', coalesce(full_name, ''),
      'address', address,
      'instructions', delivery_instructions,
      'deliveryFeeMinor', delivery_fee_amount,
      'customerStatus', 'returning',
      'customerGroup', customer_group
    ))
    from customers
    where restaurant_id = p_restaurant_id and phone_e164 = p_phone and phone_e164 <> ''
  );
end $$;

create function lookup_pos_pickup_customer(p_restaurant_id uuid, p_phone text) returns jsonb
language sql stable security definer set search_path = public as $$
  select (lookup_pos_delivery_customer(p_restaurant_id, p_phone) - 'deliveryFeeMinor')
    || '{"address": "", "instructions": ""}'
$$;
