-- A new, empty counter order of the open register day.
create function private.open_tab(p_restaurant_id uuid, p_register_id uuid, p_staff_id uuid) returns tabs
language plpgsql as $$
declare
  v_staff staff := private.assert_staff(p_restaurant_id, p_staff_id);
  v_day_id uuid := private.open_register_day_id(p_restaurant_id);
  v_tab tabs;
begin
  if v_day_id is null or not exists (
    select from pos_registers where id = p_register_id and restaurant_id = p_restaurant_id
  ) then
    raise exception 'Lock this register and open a new day before creating a tab.';
  end if;
  perform private.take_turn(p_restaurant_id);
  insert into tabs (
    restaurant_id, register_id, register_day_id, tab_number, currency, opened_by_staff_id, opened_by_staff_name
  )
  select id, p_register_id, v_day_id, private.next_tab_number(id), currency, v_staff.id, v_staff.full_name
  from restaurants where id = p_restaurant_id
  returning * into v_tab;
  return v_tab;
end $$;

-- Makes a tab a counter order of the given type. A table ticket leaves its table.
create function private.set_order_type(p_tab tabs, p_type text, p_details jsonb) returns tabs
language plpgsql as $$
declare
  v_customer_id uuid := private.learn_customer(p_tab.restaurant_id, p_type, p_details);
  v_details jsonb := case when v_customer_id is not null then p_details end;
  v_old_fee integer := private.delivery_fee(p_tab);
begin
  update tabs
  set fulfillment_type = p_type,
      kind = case when p_type = 'dine_in' then 'standard' else 'quick' end,
      customer_id = v_customer_id,
      delivery_details = v_details,
      saved_fulfillment_details = coalesce(v_details, saved_fulfillment_details),
      table_session_id = null,
      session_ticket_number = null,
      display_name = null,
      ticket_count = 0
  where id = p_tab.id
  returning * into p_tab;
  -- The till saves its own total next. Until then a guest may hold a link, which is good for the old one alone.
  if p_tab.subtotal_amount > 0 then
    update tabs set total_amount = greatest(total_amount - v_old_fee + private.delivery_fee(p_tab), 0)
    where id = p_tab.id
    returning * into p_tab;
  end if;
  return p_tab;
end $$;

-- What is waiting to fire has its kitchen copy frozen already.
create function private.assert_not_scheduled(p_tab tabs) returns void
language plpgsql as $$
begin
  if p_tab.fire_scheduled_at is not null then
    raise exception 'This ticket is scheduled to fire and can no longer be changed.';
  end if;
end $$;

create function open_pos_order_tab(
  p_restaurant_id uuid,
  p_register_id uuid,
  p_staff_id uuid,
  p_fulfillment_type text default 'to_go',
  p_delivery_details jsonb default null
) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_tab tabs;
begin
  perform private.assert_access(p_restaurant_id);
  v_tab := private.open_tab(p_restaurant_id, p_register_id, p_staff_id);
  return to_jsonb(private.set_order_type(v_tab, p_fulfillment_type, p_delivery_details));
end $$;

create function change_pos_tab_order_type(
  p_restaurant_id uuid, p_tab_id uuid, p_fulfillment_type text, p_delivery_details jsonb default null
) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_tab tabs := private.lock_tab(p_tab_id, p_restaurant_id);
begin
  perform private.assert_tab_editable(v_tab);
  perform private.assert_not_scheduled(v_tab);
  return to_jsonb(private.set_order_type(v_tab, p_fulfillment_type, p_delivery_details));
end $$;

create function update_pos_delivery_details(p_tab_id uuid, p_details jsonb) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_tab tabs := private.lock_tab(p_tab_id);
begin
  perform private.assert_tab_editable(v_tab);
  perform private.assert_not_scheduled(v_tab);
  if v_tab.fulfillment_type <> 'delivery' then
    raise exception 'This is not a delivery order.';
  end if;
  return to_jsonb(private.set_order_type(v_tab, 'delivery', p_details));
end $$;

create function void_pos_draft_tab(p_restaurant_id uuid, p_tab_id uuid, p_staff_id uuid, p_reason text default null)
returns void
language plpgsql security definer set search_path = public as $$
declare
  v_tab tabs := private.lock_tab(p_tab_id, p_restaurant_id);
begin
  perform private.assert_staff(p_restaurant_id, p_staff_id);
  if v_tab.status = 'voided' then
    return;
  end if;
  -- No lease is asked for: the device that shows the tab is told that it has gone.
  if v_tab.status <> 'open' then
    raise exception 'This tab has already been sent to the kitchen or paid.';
  end if;
  perform private.end_tab(p_tab_id, 'voided', p_staff_id, p_reason);
end $$;

create function get_open_pos_tabs(p_restaurant_id uuid, p_register_id uuid default null) returns setof tabs
language plpgsql stable security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  return query
    select * from tabs
    where restaurant_id = p_restaurant_id and status = 'open' and (p_register_id is null or register_id = p_register_id)
    order by opened_at, tab_number;
end $$;

-- The orders still being taken today. A device resumes the first: the one it held last, if nobody else has since, or
-- else the last worked on.
create function get_active_day_pos_drafts(p_restaurant_id uuid) returns setof tabs
language plpgsql stable security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  return query
    select * from tabs
    where restaurant_id = p_restaurant_id
      and register_day_id = private.open_register_day_id(p_restaurant_id)
      and status = 'open'
      and fire_scheduled_at is null
    order by
      exists (select from pos_tab_edit_occupancy where tab_id = tabs.id and device_id = private.device_id()) desc,
      updated_at desc;
end $$;
