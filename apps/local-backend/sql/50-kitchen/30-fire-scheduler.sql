-- Fires what is due, and answers the tabs that would not. Every device calls at once, and the first to get its turn
-- fires them.
create function private.fire_due_tickets(p_restaurant_id uuid) returns uuid[]
language plpgsql set search_path = public as $$
declare
  v_tab tabs;
  v_failed uuid[] := '{}';
begin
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

-- A device backs up its printers as it has stored them, so one of the texts may be damaged: null.
create function private.printer_profile(p_text text) returns jsonb
language plpgsql immutable as $$
begin
  return p_text::jsonb;
exception when others then
  return null;
end $$;

-- By the backup of its printers, whether a device has one that takes the order's kitchen ticket: at all, or by itself
-- after a payment. The ticket of a table that is paid whole bears no type that a printer could leave out.
create function private.prints_ticket(
  p_order orders, p_device_id text, p_after_payment boolean, p_with_table boolean default false
) returns boolean
language sql stable set search_path = public as $$
  select exists (
    select from pos_receipt_settings
    cross join lateral jsonb_path_query(value, '$.profiles[*] ? (@.role == "kitchen")') served
    cross join lateral private.printer_profile(served ->> 'profile') profile
    where restaurant_id = p_order.restaurant_id and scope = 'device:' || p_device_id and key = 'printers'
      and profile is not null and profile -> 'enabled' is distinct from 'false'
      and (p_with_table or (profile -> 'excludedPrintTypes' ? p_order.fulfillment_type) is not true)
      and (profile -> 'autoPrint' = 'true' or not p_after_payment)
  )
$$;

-- Whether a device has an order's kitchen ticket and has not said that it cannot print it.
create function private.has_ticket(p_order orders) returns boolean
language sql stable set search_path = public as $$
  select coalesce(
    (select state in ('handed', 'taken', 'kept') from private.ticket_claims where order_id = p_order.id),
    private.prints_ticket(p_order, p_order.checkout_device_id, true)
  )
$$;

-- A timed ticket that is paid first goes to the kitchen with its payment. A till that only takes money prints none there,
-- so the device that timed the ticket still does. A guest who pays a link does so at the till that sent it.
create function private.keep_promised_print(p_order orders, p_with_table boolean) returns void
language sql set search_path = public as $$
  select private.settle_fire(p_order) from private.ticket_fires
  where tab_id = p_order.pos_tab_id and order_id is null and print_snapshot is not null
    and not private.prints_ticket(p_order, coalesce(private.device_id(), (
      select device_id from private.payment_links link join pos_registers on pos_registers.id = link.register_id
      where link.tab_id = p_order.pos_tab_id
    )), true, p_with_table)
$$;

-- The kitchen copies that a device is to print, until it acknowledges them: its own, and those that another does not come
-- for, if it has a printer that takes them. With none that works anywhere, they do not go round all night.
create function private.take_ticket_prints(p_restaurant_id uuid, p_device_key text) returns void
language plpgsql set search_path = public as $$
begin
  perform private.claim_ticket(orders, private.device_id(), 'handed')
  from private.ticket_claims claim
  join private.ticket_fires using (order_id)
  join orders on orders.id = order_id
  where claim.restaurant_id = p_restaurant_id and claim.device_id not in (p_device_key, private.device_id())
    and claim.state <> 'taken' and private.is_abandoned(claim)
    and kds_completed_at is null and placed_at > private.now(p_restaurant_id) - interval '1 hour'
    and private.prints_ticket(orders, private.device_id(), false);

  update private.ticket_claims
  set device_id = private.device_id(), state = 'handed', since = private.now(p_restaurant_id)
  where restaurant_id = p_restaurant_id and device_id = p_device_key and state = 'promised';
end $$;

-- What it was handed, but for orders that must no longer be cooked. Every tablet may have slept when one was due: it bears
-- that time, and a mark if it may be last night's or another copy has been printed by now.
create function private.owed_ticket_prints(p_restaurant_id uuid) returns jsonb
language sql stable set search_path = public as $$
  select coalesce(jsonb_agg(jsonb_build_object(
    'order_id', orders.id,
    'rush', fire.rush,
    'print_snapshot', fire.print_snapshot || jsonb_strip_nulls(jsonb_build_object(
      'scheduledFor', orders.scheduled_for,
      'mayBeSecondTicket', nullif(
        fulfillment_snapshot ? 'may_have_ticket' or fire.fire_at < placed_at - interval '1 hour', false
      )
    )),
    'result', jsonb_build_object(
      'order_number', order_number, 'currency', currency, 'charge_amount', customer_total_amount,
      'tip_amount', tip_amount, 'tax_amount', tax_amount, 'discount_amount', discount_amount,
      'service_charge_amount', restaurant_service_fee_amount, 'total_amount', customer_total_amount,
      'completed_at', least(placed_at, fire.fire_at), 'staff_name', staff.full_name, 'ticket_title', fulfillment_snapshot -> 'ticket_title',
      'is_paid', payment_status <> 'not_paid'
    )
  ) order by placed_at, fire.fire_at), '[]')
  from private.ticket_claims claim
  join private.ticket_fires fire using (order_id)
  join orders on orders.id = order_id
  join staff on staff.id = fire.staff_id
  where claim.restaurant_id = p_restaurant_id and claim.device_id = private.device_id() and claim.state = 'handed'
    and not private.is_called_off(orders.status)
$$;

create function process_pos_ticket_fires(p_restaurant_id uuid, p_device_key text) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_failed uuid[];
  v_next_at timestamptz;
begin
  perform private.assert_access(p_restaurant_id);
  v_failed := private.fire_due_tickets(p_restaurant_id);
  perform private.take_ticket_prints(p_restaurant_id, p_device_key);
  -- Every device asks every few seconds, which makes this the backend's only clock.
  perform private.free_paid_tables(p_restaurant_id);

  select min(fire.fire_at) into v_next_at
  from private.ticket_fires fire join tabs on tabs.id = fire.tab_id
  where fire.restaurant_id = p_restaurant_id and fire.order_id is null and tabs.status = 'open'
    and tabs.id <> all (v_failed);

  return jsonb_build_object(
    'next_delay_ms', ceil(extract(epoch from v_next_at - private.now(p_restaurant_id)) * 1000),
    'failures', (select coalesce(jsonb_agg(jsonb_build_object('tab_id', id)), '[]') from unnest(v_failed) id),
    'prints', private.owed_ticket_prints(p_restaurant_id)
  );
end $$;

-- The device has stored the print. It may say so any number of times.
create function ack_pos_ticket_fire_order_print(p_order_id uuid, p_device_key text) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.assert_access((select restaurant_id from orders where id = p_order_id));
  update private.ticket_claims set state = 'kept'
  where order_id = p_order_id and device_id = private.device_id() and state = 'handed';
end $$;
