-- Fires what is due, and answers the tabs that would not. Every device calls at once, and the first to get its turn
-- fires them.
create function private.fire_due_tickets(p_restaurant_id uuid) returns uuid[]
language plpgsql set search_path = public as $$
declare
  v_tab tabs;
  v_failed uuid[] := '{}';
begin
  if not exists (
    select from private.ticket_fires fire join tabs on tabs.id = tab_id
    where fire.restaurant_id = p_restaurant_id and order_id is null and status = 'open'
      and fire_at <= private.now(p_restaurant_id)
  ) then
    return v_failed;
  end if;
  perform private.take_turn(p_restaurant_id);
  for v_tab in
    select tabs.* from private.ticket_fires fire join tabs on tabs.id = fire.tab_id
    where fire.restaurant_id = p_restaurant_id and fire.order_id is null and tabs.status = 'open'
      and fire.fire_at <= private.now(p_restaurant_id)
    order by fire.fire_at
    for no key update of tabs
  loop
    begin
      perform private.fire_ticket(v_tab);
    exception when others then
      v_failed := v_failed || v_tab.id;
    end;
  end loop;
  return v_failed;
end $$;

-- Whether a device has a printer for the order's kitchen ticket, by the backup of its printers; with "%", whether any has.
-- One that has not asked for three days has gone. After a shorter time, a till that wakes before the kitchen's tablet after
-- a day off would take its online orders. Staff may have told a printer to leave out what comes from elsewhere.
create function private.prints_ticket(p_order orders, p_device_id text, p_from_elsewhere boolean default false)
returns boolean
language sql stable set search_path = public as $$
  select exists (
    select from pos_receipt_settings
    cross join lateral jsonb_path_query(value, '$.profiles[*] ? (@.role == "kitchen").profile') stored
    cross join lateral cast(stored #>> '{}' as jsonb) profile
    where restaurant_id = p_order.restaurant_id and key = 'printers' and scope like 'device:' || p_device_id
      and seen_at > private.now(p_order.restaurant_id) - interval '3 days'
      and profile -> 'enabled' is distinct from 'false'
      and (profile -> 'excludedPrintTypes' ? p_order.fulfillment_type) is not true
      and (p_from_elsewhere and profile -> 'autoPrintOnline' = 'false') is not true
  )
$$;

-- The tablet that fired a ticket prints it. A copy that it has no printer for, or has not acknowledged within a minute,
-- goes to the next tablet that asks and has one.
create function private.take_over_ticket_prints(p_restaurant_id uuid, p_device_key text) returns void
language sql set search_path = public as $$
  update private.ticket_fires fire
  set device_key = p_device_key, device_id = private.device_id(), print_since = private.now(p_restaurant_id)
  from orders
  where fire.restaurant_id = p_restaurant_id and orders.id = order_id
    and print_snapshot is not null and print_acknowledged_at is null and device_key <> p_device_key
    and kds_completed_at is null and placed_at > private.now(p_restaurant_id) - interval '1 hour'
    and private.prints_ticket(orders, private.device_id())
    and (
      print_since < private.now(p_restaurant_id) - interval '1 minute' or not private.prints_ticket(orders, fire.device_id)
    )
$$;

-- The kitchen copies that a device is to print and has not acknowledged, but for orders that need no cooking any more. One
-- without a printer leaves its own to those that have one. It gets them, to tell its staff, if there are none or they keep
-- silent for a minute. Its first printer gets those of the last hour.
create function private.owed_ticket_prints(p_restaurant_id uuid, p_device_key text) returns jsonb
language sql stable set search_path = public as $$
  select coalesce(jsonb_agg(jsonb_build_object(
    'order_id', orders.id,
    'rush', fire.rush,
    'print_snapshot', fire.print_snapshot,
    'result', jsonb_build_object(
      'order_number', order_number, 'currency', currency, 'charge_amount', customer_total_amount,
      'tip_amount', tip_amount, 'tax_amount', tax_amount, 'discount_amount', discount_amount,
      'service_charge_amount', restaurant_service_fee_amount, 'total_amount', customer_total_amount,
      'completed_at', placed_at, 'staff_name', staff.full_name, 'ticket_title', fulfillment_snapshot -> 'ticket_title'
    )
  ) order by placed_at, fire.fire_at), '[]')
  from private.ticket_fires fire
  join orders on orders.id = fire.order_id
  join staff on staff.id = fire.staff_id
  where fire.restaurant_id = p_restaurant_id and fire.device_key = p_device_key
    and fire.print_snapshot is not null and fire.print_acknowledged_at is null
    and not private.is_called_off(orders.status) and kds_completed_at is null
    and (print_since is not null or placed_at > private.now(p_restaurant_id) - interval '1 hour')
    and (
      placed_at < private.now(p_restaurant_id) - interval '1 minute'
      or private.prints_ticket(orders, private.device_id())
      or not private.prints_ticket(orders, '%')
    )
$$;

create function process_pos_ticket_fires(p_restaurant_id uuid, p_device_key text) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_failed uuid[];
  v_next_at timestamptz;
begin
  perform private.assert_access(p_restaurant_id);
  update pos_receipt_settings set seen_at = private.now(p_restaurant_id)
  where restaurant_id = p_restaurant_id and key = 'printers' and scope = 'device:' || private.device_id()
    and seen_at < private.now(p_restaurant_id) - interval '1 hour';
  v_failed := private.fire_due_tickets(p_restaurant_id);
  perform private.take_over_ticket_prints(p_restaurant_id, p_device_key);
  -- Every device asks every few seconds, which makes this the backend's only clock.
  perform private.free_paid_tables(p_restaurant_id);

  select min(fire.fire_at) into v_next_at
  from private.ticket_fires fire join tabs on tabs.id = fire.tab_id
  where fire.restaurant_id = p_restaurant_id and fire.order_id is null and tabs.status = 'open'
    and tabs.id <> all (v_failed);

  return jsonb_build_object(
    'next_delay_ms', ceil(extract(epoch from v_next_at - private.now(p_restaurant_id)) * 1000),
    'failures', (select coalesce(jsonb_agg(jsonb_build_object('tab_id', id)), '[]') from unnest(v_failed) id),
    'prints', private.owed_ticket_prints(p_restaurant_id, p_device_key)
  );
end $$;

-- The device has stored the print. It may say so any number of times.
create function ack_pos_ticket_fire_order_print(p_order_id uuid, p_device_key text) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.assert_access((select restaurant_id from orders where id = p_order_id));
  update private.ticket_fires set print_acknowledged_at = private.now(restaurant_id)
  where order_id = p_order_id and device_key = p_device_key and print_acknowledged_at is null;
end $$;
