create table private.counters (
  restaurant_id uuid not null references restaurants on delete cascade,
  name text not null,
  value integer not null,
  primary key (restaurant_id, name)
);

create function private.next_number(p_restaurant_id uuid, p_counter text) returns integer
language sql as $$
  insert into private.counters (restaurant_id, name, value) values (p_restaurant_id, p_counter, 1)
  on conflict (restaurant_id, name) do update set value = counters.value + 1
  returning value
$$;

-- Starts again at 1 with each register day; while the restaurant is closed, with each date.
create function private.next_tab_number(p_restaurant_id uuid) returns integer
language sql as $$
  select private.next_number(
    p_restaurant_id,
    'tab:' || coalesce(private.open_register_day_id(p_restaurant_id)::text, private.today(p_restaurant_id)::text)
  )
$$;

-- A restaurant's tabs, tables and bookings change one request at a time, since a change of one ticket can reach the
-- rest of its table. Taken before any of their rows is locked, and before a number is drawn.
create function private.take_turn(p_restaurant_id uuid) returns void
language sql as $$
  select pg_advisory_xact_lock(hashtextextended('service:' || p_restaurant_id, 0))
$$;

-- A tab that the caller may see, locked until the end of the transaction. Every change of a tab starts here.
-- The app knows this refusal by its words.
create function private.lock_tab(p_tab_id uuid, p_restaurant_id uuid default null) returns tabs
language plpgsql as $$
declare
  v_tab tabs;
begin
  if p_restaurant_id is not null then
    perform private.assert_access(p_restaurant_id);
  end if;
  perform private.take_turn(restaurant_id) from tabs
  where id = p_tab_id and restaurant_id = any (private.restaurants_of(auth.uid()));
  select * into v_tab from tabs
  where id = p_tab_id
    and restaurant_id = any (private.restaurants_of(auth.uid()))
    and restaurant_id = coalesce(p_restaurant_id, restaurant_id)
  for no key update;
  if not found then
    raise exception 'Tab not found or access denied';
  end if;
  return v_tab;
end $$;

-- The same title as the app gives a tab, without the customer's name.
create function private.tab_title(p_tab tabs) returns text
language sql immutable as $$
  select case
    when p_tab.fulfillment_type = 'dine_in' and p_tab.display_name <> '' then
      btrim(split_part(p_tab.display_name, ' · ', 1)) || ' #' || coalesce(p_tab.session_ticket_number, p_tab.tab_number)
    else
      case p_tab.fulfillment_type::text
        when 'dine_in' then 'Dine in'
        when 'quick_tab' then 'Quick tab'
        when 'to_go' then 'Takeaway'
        when 'pickup' then 'Pickup'
        else 'Delivery'
      end || ' #' || p_tab.tab_number
  end
$$;

create function private.tab_lines(p_tab_id uuid) returns jsonb
language sql stable as $$
  select coalesce(jsonb_agg(configuration order by position), '[]') from tab_items where tab_id = p_tab_id
$$;

-- Reads back exactly what was saved: the app compares the two to tell whether another device has been at it.
create function private.tab_draft(p_tab tabs) returns jsonb
language sql stable as $$
  select jsonb_build_object(
    'kind', p_tab.kind,
    'fulfillmentType', p_tab.fulfillment_type,
    'deliveryDetails', p_tab.delivery_details,
    'discount', p_tab.discount,
    'items', private.tab_lines(p_tab.id),
    'note', p_tab.note,
    'deliveryFeeRemoved', p_tab.delivery_fee_removed,
    'serviceChargeRemoved', p_tab.service_charge_removed
  )
$$;

-- Ends a tab as "closed" (it has become an order) or "voided".
create function private.end_tab(p_tab_id uuid, p_status text, p_staff_id uuid, p_void_reason text default null)
returns void
language sql as $$
  update tabs
  set status = p_status,
      void_reason = p_void_reason,
      closed_at = private.now(restaurant_id),
      closed_by_staff_id = p_staff_id,
      closed_on_device_id = private.device_id()
  where id = p_tab_id
$$;
