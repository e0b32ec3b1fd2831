-- A tab's fire. One whose tab is voided or paid while it waits is cancelled: it keeps no `order_id`, and only open tabs
-- are fired.
create table private.ticket_fires (
  tab_id uuid primary key references tabs on delete cascade,
  restaurant_id uuid not null references restaurants on delete cascade,
  staff_id uuid not null references staff,
  is_test boolean not null,
  rush boolean not null,
  fire_at timestamptz not null,
  -- Set once it has fired.
  order_id uuid references orders on delete cascade,
  -- What to print for the kitchen, if a copy was asked for, and the installation that is to print it: under the key with
  -- which it asks for its copies, and under its own id. Since when it can have the copy (null if it had no printer for it
  -- then), and when it said that it has.
  print_snapshot jsonb,
  device_key text not null,
  device_id text,
  print_since timestamptz,
  print_acknowledged_at timestamptz
);
create index on private.ticket_fires (restaurant_id, fire_at) where order_id is null;
create index on private.ticket_fires (order_id);
create index on private.ticket_fires (restaurant_id) where print_snapshot is not null and print_acknowledged_at is null;

-- Fires a locked tab whose fire is on record.
create function private.fire_ticket(p_tab tabs) returns void
language plpgsql as $$
declare
  v_fire private.ticket_fires;
  v_order orders;
begin
  select * into strict v_fire from private.ticket_fires where tab_id = p_tab.id and order_id is null;
  v_order := private.place_order(p_tab, v_fire.staff_id, v_fire.is_test);
  update private.ticket_fires
  set order_id = v_order.id, print_since = case when private.prints_ticket(v_order, device_id) then v_order.placed_at end
  where tab_id = p_tab.id;
end $$;

-- There is no request id, so a repeat answers the fire on record. Only "fire now" overrules one that is waiting.
create function schedule_pos_ticket_fire(
  p_tab_id uuid,
  p_staff_id uuid,
  p_is_test boolean,
  p_course text,
  p_rush boolean,
  p_print boolean,
  p_fire_at timestamptz,
  p_device_key text,
  p_print_snapshot jsonb
) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_tab tabs := private.lock_tab(p_tab_id);
  v_now timestamptz := private.now(v_tab.restaurant_id);
  v_fire_at timestamptz := greatest(p_fire_at, v_now);
  v_known private.ticket_fires;
begin
  perform private.assert_staff(v_tab.restaurant_id, p_staff_id);
  select * into v_known from private.ticket_fires where tab_id = p_tab_id;
  if v_known.order_id is not null then
    return jsonb_build_object('state', 'fired', 'fire_at', v_known.fire_at);
  elsif v_tab.status <> 'open' then
    return jsonb_build_object('state', 'unavailable');
  elsif found and v_fire_at > v_now then
    return jsonb_build_object('state', 'scheduled', 'fire_at', v_known.fire_at);
  end if;
  perform private.assert_tab_editable(v_tab);
  perform private.assert_has_lines(v_tab);

  delete from private.ticket_fires where tab_id = p_tab_id;
  insert into private.ticket_fires (
    tab_id, restaurant_id, staff_id, is_test, rush, fire_at, print_snapshot, device_key, device_id
  ) values (
    p_tab_id, v_tab.restaurant_id, p_staff_id, p_is_test, p_rush, v_fire_at, case when p_print then p_print_snapshot end,
    p_device_key, private.device_id()
  );
  update tabs set fire_scheduled_at = v_fire_at, fire_course = p_course where id = p_tab_id returning * into v_tab;

  if v_fire_at > v_now then
    delete from pos_tab_edit_occupancy where tab_id = p_tab_id;
    return jsonb_build_object('state', 'scheduled', 'fire_at', v_fire_at);
  end if;
  perform private.fire_ticket(v_tab);
  return jsonb_build_object('state', 'fired', 'fire_at', v_fire_at);
end $$;
