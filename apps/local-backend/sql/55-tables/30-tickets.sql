-- Makes a locked tab, with its order if it has one, the next ticket of a session.
create function private.add_ticket(p_session table_sessions, p_tab_id uuid) returns tabs
language plpgsql as $$
declare
  v_number integer := private.next_number(p_session.restaurant_id, 'ticket:' || p_session.id);
  v_tab tabs;
begin
  update tabs
  set table_session_id = p_session.id,
      session_ticket_number = v_number,
      -- At once, or other tills would read it under a title that it never has.
      display_name = private.session_name(p_session),
      guest_count = p_session.guest_count,
      kind = 'standard',
      fulfillment_type = 'dine_in',
      delivery_details = null
  where id = p_tab_id;
  update orders set table_session_id = p_session.id, session_ticket_number = v_number where pos_tab_id = p_tab_id;
  update private.qr_table_guests set session_id = p_session.id where tab_id = p_tab_id;
  perform private.name_tickets(p_session);
  perform private.charge_table_once(tabs) from tabs where id = p_tab_id;

  select * into v_tab from tabs where id = p_tab_id;
  return v_tab;
end $$;

create function get_pos_session_draft_tickets(p_restaurant_id uuid, p_session_id uuid)
returns table (tab jsonb, draft jsonb)
language plpgsql stable security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  return query
    select to_jsonb(tabs), private.tab_draft(tabs) from tabs
    where restaurant_id = p_restaurant_id and table_session_id = p_session_id and status = 'open'
    order by session_ticket_number;
end $$;

create function open_pos_session_ticket(
  p_restaurant_id uuid, p_session_id uuid, p_register_id uuid, p_staff_id uuid, p_request_id uuid
) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_parameters jsonb := jsonb_build_array(p_session_id, p_register_id, p_staff_id);
  v_answer jsonb;
  v_session table_sessions;
  v_tab tabs;
begin
  perform private.assert_access(p_restaurant_id);
  v_answer := private.replayed_request(
    p_restaurant_id, 'ticket', p_request_id, v_parameters, 'This request has already opened another ticket.'
  );
  if v_answer is not null then
    return v_answer;
  end if;

  v_session := private.lock_session(p_restaurant_id, p_session_id);
  v_tab := private.open_tab(p_restaurant_id, p_register_id, p_staff_id);
  update tabs set service_charge_removed = private.is_service_charge_removed(v_session) where id = v_tab.id;
  v_answer := to_jsonb(private.add_ticket(v_session, v_tab.id));
  return private.remember_request(p_restaurant_id, 'ticket', p_request_id, v_parameters, v_answer);
end $$;

create function move_pos_session_ticket(p_restaurant_id uuid, p_session_id uuid, p_tab_id uuid, p_table_id uuid)
returns void
language plpgsql security definer set search_path = public as $$
declare
  v_tab tabs := private.lock_tab(p_tab_id, p_restaurant_id);
  v_destination table_sessions := private.session_at(p_restaurant_id, p_table_id);
begin
  if v_destination.id <> p_session_id and v_tab.table_session_id = v_destination.id then
    -- It has been moved already, and may have been the last that its table was waiting for.
    return;
  end if;
  perform private.open_session(p_restaurant_id, p_session_id);
  if v_destination.id is null then
    -- The app knows this refusal by its words.
    raise exception 'Seat guests at the destination table before moving a ticket.';
  elsif v_destination.id = p_session_id then
    raise exception 'This ticket is already on this table.';
  elsif v_tab.table_session_id is distinct from p_session_id or v_tab.status = 'voided' then
    raise exception 'This ticket is no longer on this table.';
  end if;
  perform private.assert_not_scheduled(v_tab) where v_tab.status = 'open';
  perform private.add_ticket(v_destination, p_tab_id);
end $$;

-- Takes an order back from the kitchen. It stays on record, declined, and lets go of its tab, which can fire anew.
create function unfire_pos_ticket(p_restaurant_id uuid, p_order_id uuid, p_staff_id uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_order orders;
begin
  perform private.lock_floor(p_restaurant_id);
  perform private.assert_staff(p_restaurant_id, p_staff_id);
  select * into v_order from orders where id = p_order_id and restaurant_id = p_restaurant_id;
  if v_order.fulfillment_snapshot ? 'unfired_at' then
    return to_jsonb(private.lock_tab((v_order.fulfillment_snapshot ->> 'unfired_tab_id')::uuid));
  elsif v_order.table_session_id is null or v_order.pos_tab_id is null then
    raise exception 'Only a ticket that was fired from a table can be unfired.';
  end if;

  perform private.open_session(p_restaurant_id, v_order.table_session_id);
  select * into v_order from orders where id = p_order_id for no key update;
  if not private.is_unpaid(v_order) then
    raise exception 'This ticket has already been paid or cancelled.';
  elsif v_order.kds_revision > 0 or v_order.kds_completed_at is not null then
    raise exception 'The kitchen has already started on this ticket.';
  end if;

  update orders
  set status = 'declined',
      pos_tab_id = null,
      fulfillment_snapshot = fulfillment_snapshot || jsonb_build_object(
        'unfired_at', private.now(p_restaurant_id), 'unfired_by', p_staff_id, 'unfired_tab_id', pos_tab_id
      )
  where id = p_order_id;
  update tabs
  set status = 'open',
      may_have_ticket = may_have_ticket or not exists (
        select from private.ticket_fires where tab_id = tabs.id and print_snapshot is null
      ),
      register_day_id = coalesce(private.open_register_day_id(p_restaurant_id), register_day_id),
      fire_scheduled_at = null,
      fire_course = null,
      closed_at = null,
      closed_by_staff_id = null,
      closed_on_device_id = null
  where id = v_order.pos_tab_id;
  delete from private.ticket_fires where tab_id = v_order.pos_tab_id;
  return to_jsonb(private.lock_tab(v_order.pos_tab_id));
end $$;
