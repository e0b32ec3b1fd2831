-- A digest of what is being paid for, and of what it comes to. A ticket may be fired meanwhile: its guests owe the same.
create function private.bill_revision(p_session table_sessions) returns integer
language sql stable as $$
  select hashtext(concat(p_session.checkout_note, jsonb_agg(jsonb_build_array(
    id, note, private.tab_lines(id),
    discount_amount, service_charge_amount, tax_amount, total_amount
  ) order by id)))
  from unnest(private.bill_tabs(p_session.id))
$$;

create function get_pos_table_checkout(p_restaurant_id uuid, p_session_id uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  v_session table_sessions;
  v_entries jsonb;
begin
  perform private.assert_access(p_restaurant_id);
  v_session := private.open_session(p_restaurant_id, p_session_id);
  select coalesce(jsonb_agg(
    jsonb_build_object('tab', tab, 'draft', private.tab_draft(tab))
      || jsonb_strip_nulls(jsonb_build_object('orderId', orders.id, 'isTest', coalesce(orders.is_test, fire.is_test)))
    order by tab.session_ticket_number, tab.id
  ), '[]')
  into v_entries
  from unnest(private.bill_tabs(p_session_id)) tab
  left join orders on orders.pos_tab_id = tab.id
  left join private.ticket_fires fire on fire.tab_id = tab.id;

  return (
    select jsonb_build_object(
      'entries', v_entries,
      'currency', currency,
      'note', v_session.checkout_note,
      'revision', private.bill_revision(v_session),
      'serviceChargeConfigured',
        case service_charge_type when 'amount' then service_charge_amount else service_charge_rate end > 0,
      'serviceChargeType', service_charge_type,
      'serviceChargeRate', service_charge_rate
    )
    from restaurants where id = p_restaurant_id
  );
end $$;

create function update_pos_table_summary(
  p_restaurant_id uuid, p_session_id uuid, p_staff_id uuid, p_revision integer, p_action text, p_value jsonb
) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_session table_sessions := private.lock_session(p_restaurant_id, p_session_id);
  v_value jsonb := nullif(p_value, 'null');
begin
  perform private.assert_staff(p_restaurant_id, p_staff_id);
  if p_revision is distinct from private.bill_revision(v_session) then
    raise exception 'The table bill has changed. Review it and try again.';
  end if;

  if p_action = 'note' then
    update table_sessions set checkout_note = nullif(btrim(v_value #>> '{}'), '') where id = p_session_id;
    return get_pos_table_checkout(p_restaurant_id, p_session_id);
  end if;

  -- The device that holds a draft would save its own amounts over these.
  perform private.assert_tab_editable(tab) from unnest(private.bill_tabs(p_session_id)) tab where tab.status = 'open';
  if p_action = 'discount' then
    perform private.discount_bill(p_session_id, v_value);
  elsif p_action = 'service_charge' and jsonb_typeof(v_value) = 'boolean' then
    perform private.charge_bill_for_service(v_session, v_value::boolean);
  else
    raise exception 'This change cannot be made to a table bill.';
  end if;
  perform private.reprice_tab(id) from unnest(private.bill_tabs(p_session_id));
  return get_pos_table_checkout(p_restaurant_id, p_session_id);
end $$;

-- One payment for each tab, all or none. The last takes the tip and gives the change.
-- No lease is asked for: the revision proves the amount, and a device that shows a draft is told that it has gone.
create function complete_pos_table_payment(
  p_restaurant_id uuid,
  p_session_id uuid,
  p_request_id uuid,
  p_staff_id uuid,
  p_revision integer,
  p_method text,
  p_cash_received bigint,
  p_tip bigint,
  p_is_test boolean
) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_parameters jsonb := jsonb_build_array(p_session_id, p_staff_id, p_revision, p_method, p_cash_received, p_tip, p_is_test);
  v_answer jsonb;
  v_session table_sessions;
  v_staff staff;
  v_tabs tabs[];
  v_tab tabs;
  v_is_last boolean;
  v_order orders;
  v_payment payment_transactions;
  v_payments jsonb := '[]';
  v_total bigint := 0;
begin
  perform private.assert_access(p_restaurant_id);
  v_answer := private.replayed_request(
    p_restaurant_id, 'table-payment', p_request_id, v_parameters,
    'This table has already been paid. Enter the same payment again to see its confirmation.'
  );
  if v_answer is not null then
    return v_answer;
  end if;

  perform private.lock_floor(p_restaurant_id);
  if exists (
    select from table_sessions session join orders on table_session_id = session.id
    where session.id = p_session_id and session.restaurant_id = p_restaurant_id
      and void_reason is null and payment_status <> 'not_paid' and not private.has_unpaid_tickets(p_session_id)
  ) then
    raise exception 'This table has already been paid. Do not charge it again.%', private.if_charged(p_method);
  end if;
  v_session := private.open_session(p_restaurant_id, p_session_id);
  v_staff := private.assert_staff(p_restaurant_id, p_staff_id, true);
  v_tabs := private.bill_tabs(p_session_id);
  if p_revision is distinct from private.bill_revision(v_session) then
    raise exception 'The table bill has changed. Close payment and reopen Pay to review it.';
  elsif cardinality(v_tabs) = 0 then
    raise exception 'There are no unpaid tickets to pay.';
  elsif p_method is null or p_method not in ('cash', 'card') then
    raise exception 'Choose cash or card.';
  end if;

  foreach v_tab in array v_tabs loop
    v_is_last := jsonb_array_length(v_payments) = cardinality(v_tabs) - 1;
    if v_tab.status = 'open' then
      v_order := private.place_order(
        v_tab, p_staff_id, coalesce((select is_test from private.ticket_fires where tab_id = v_tab.id), p_is_test)
      );
    else
      v_order := private.order_of_tab(v_tab);
    end if;
    v_payment := private.take_payment(
      v_order, p_method, p_staff_id, coalesce(private.calling_register_id(p_restaurant_id), v_tab.register_id), p_is_test,
      case when v_is_last then p_cash_received - v_total else v_order.customer_total_amount end,
      case when v_is_last then p_tip else 0 end
    );
    v_total := v_total + v_order.customer_total_amount;
    v_payments := v_payments || jsonb_build_object(
      'order_id', v_order.id,
      'transaction_id', v_payment.id,
      'discount_amount', v_order.discount_amount,
      'completed_at', v_payment.created_at,
      'staff_name', v_staff.full_name
    );
  end loop;
  -- Another till may be taking more of the guests' orders. Their table then waits for that ticket.
  perform private.end_session(v_session)
  where not exists (select from private.tills_with_ticket_open(p_session_id) till where till <> coalesce(private.device_id(), ''));

  return private.remember_request(p_restaurant_id, 'table-payment', p_request_id, v_parameters, jsonb_build_object(
    'payments', v_payments,
    'total', v_total,
    'cashReceived', case when p_method = 'cash' then coalesce(p_cash_received, 0) else 0 end,
    'change', coalesce(v_payment.change_given_amount, 0),
    'tip', coalesce(p_tip, 0)
  ));
end $$;
