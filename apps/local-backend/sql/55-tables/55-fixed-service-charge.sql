-- A fixed service charge belongs to a table's bill, which says whether it is due, waived or paid. A ticket can be paid
-- alone, so while it is due one ticket bears it. The bill is always read with the charge in its right place; the stored
-- tickets follow as soon as no till is showing them.

-- Null unless the restaurant's service charge is a fixed one.
create function private.fixed_charge_amount(p_restaurant_id uuid) returns integer
language sql stable as $$
  select service_charge_amount from restaurants where id = p_restaurant_id and service_charge_type = 'amount'
$$;

-- A till shows this ticket's total. A lease that has lapsed counts: its till may still save what is on its screen.
create function private.is_ticket_held(p_tab tabs) returns boolean
language sql stable as $$
  select exists (select from pos_tab_edit_occupancy where tab_id = p_tab.id) or exists (
    select from private.open_collections join orders on orders.id = order_id
    where pos_tab_id = p_tab.id and opened_at > private.now(p_tab.restaurant_id) - interval '10 minutes'
  )
$$;

-- The ticket that has the charge keeps it. A bill of nothing but guests' own QR orders has none, until staff add it.
create function private.fixed_charge_bearer(p_session table_sessions) returns uuid
language sql stable as $$
  select id from unnest(private.bill_tabs(p_session.id)) tab
  where p_session.fixed_charge = 'due'
    and subtotal_amount > discount_amount
    and (p_session.fixed_charge_tab_id is not null or not exists (select from private.qr_table_guests where tab_id = tab.id))
  order by
    service_charge_amount > 0 desc, id is not distinct from p_session.fixed_charge_tab_id desc,
    private.is_ticket_held(tab), session_ticket_number
  limit 1
$$;

create function private.with_fixed_charge(p_tab tabs, p_bears boolean) returns tabs
language plpgsql stable as $$
declare
  v_amount integer := case when p_bears then private.fixed_charge_amount(p_tab.restaurant_id) else 0 end;
begin
  p_tab.total_amount := p_tab.total_amount - p_tab.service_charge_amount + v_amount;
  p_tab.service_charge_amount := v_amount;
  p_tab.service_charge_removed := not p_bears;
  return p_tab;
end $$;

-- The tabs of a bill as they are to be charged.
create function private.billed_tabs(p_session table_sessions) returns tabs[]
language sql stable as $$
  select case
    when private.fixed_charge_amount(p_session.restaurant_id) is null then private.bill_tabs(p_session.id)
    else array(
      select private.with_fixed_charge(tab, id is not distinct from (select private.fixed_charge_bearer(p_session)))
      from unnest(private.bill_tabs(p_session.id)) tab
    )
  end
$$;

-- Stores a tab's service charge, on its order too.
create function private.store_fixed_charge(p_tab tabs) returns void
language sql as $$
  update tabs
  set service_charge_removed = p_tab.service_charge_removed,
      service_charge_amount = p_tab.service_charge_amount,
      total_amount = p_tab.total_amount
  where id = p_tab.id
    and (service_charge_removed, service_charge_amount) <> (p_tab.service_charge_removed, p_tab.service_charge_amount);
  update orders
  set restaurant_service_fee_amount = p_tab.service_charge_amount,
      customer_total_amount = customer_total_amount - restaurant_service_fee_amount + p_tab.service_charge_amount
  where pos_tab_id = p_tab.id and restaurant_service_fee_amount <> p_tab.service_charge_amount;
$$;

-- Brings every ticket that is not held into line with the bill.
create function private.place_fixed_charge(p_session_id uuid) returns void
language plpgsql as $$
declare
  v_session table_sessions;
  v_bearer_id uuid;
begin
  select * into v_session from table_sessions
  where id = p_session_id and ended_at is null and private.fixed_charge_amount(restaurant_id) is not null;
  if not found then
    return;
  end if;
  v_bearer_id := private.fixed_charge_bearer(v_session);
  update table_sessions set fixed_charge_tab_id = v_bearer_id
  where id = p_session_id and v_bearer_id is not null and fixed_charge_tab_id is distinct from v_bearer_id;
  perform private.store_fixed_charge(tab) from unnest(private.billed_tabs(v_session)) tab
  where not private.is_ticket_held(tab);
  -- An empty ticket would show the charge with its first line.
  update tabs set service_charge_removed = true
  where table_session_id = p_session_id and status = 'open' and subtotal_amount = 0 and not service_charge_removed
    and (v_bearer_id is not null or v_session.fixed_charge <> 'due')
    and not private.is_ticket_held(tabs);
end $$;

-- The charge goes with the first ticket to be paid, since the others may yet be voided or moved. It is not taken from
-- one that a till or a payment link is showing with it.
create function private.bring_fixed_charge_to(p_tab tabs) returns void
language plpgsql as $$
declare
  v_session table_sessions := (select session from table_sessions session where id = p_tab.table_session_id);
  v_bearer tabs := (select tabs from tabs where id = private.fixed_charge_bearer(v_session));
begin
  if private.fixed_charge_amount(p_tab.restaurant_id) is not null
    and v_bearer.id <> p_tab.id
    and p_tab.subtotal_amount > p_tab.discount_amount
    and not (v_bearer.service_charge_amount > 0 and (
      private.is_ticket_held(v_bearer) or exists (select from private.payment_links where tab_id = v_bearer.id)
    ))
  then
    update table_sessions set fixed_charge_tab_id = p_tab.id where id = v_session.id;
    perform private.store_fixed_charge(private.with_fixed_charge(v_bearer, false))
    where not private.is_ticket_held(v_bearer);
  end if;
  perform private.place_fixed_charge(v_session.id);
end $$;

-- Asked by the till that holds a saved draft, as it opens its checkout: whether the ticket is to be paid with the
-- table's fixed charge. The till then saves it so. Null where there is none, or the ticket can no longer be saved.
create function claim_pos_ticket_service_charge(p_tab_id uuid) returns boolean
language plpgsql security definer set search_path = public as $$
declare
  v_tab tabs := private.lock_tab(p_tab_id);
begin
  perform private.assert_tab_editable(v_tab);
  if v_tab.table_session_id is null
    or v_tab.fire_scheduled_at is not null
    or private.fixed_charge_amount(v_tab.restaurant_id) is null
  then
    return null;
  end if;
  perform private.bring_fixed_charge_to(v_tab);
  return p_tab_id is not distinct from private.fixed_charge_bearer(
    private.open_session(v_tab.restaurant_id, v_tab.table_session_id)
  );
end $$;

-- Staff who take the charge off the ticket that bears it, or add it to any ticket, do so for the table.
create function private.follow_service_charge_choice() returns trigger
language plpgsql as $$
begin
  update table_sessions session
  set fixed_charge = case when new.service_charge_removed then 'waived' else 'due' end
  where id = new.table_session_id
    and private.fixed_charge_amount(restaurant_id) is not null
    and case fixed_charge
      when 'waived' then not new.service_charge_removed
      when 'due' then new.service_charge_removed and not exists (
        select from unnest(private.bill_tabs(session.id)) other
        where other.id <> new.id and (other.id = session.fixed_charge_tab_id or other.service_charge_amount > 0)
      )
    end;
  return null;
end $$;

create trigger follow_service_charge_choice after update of service_charge_removed on tabs
  for each row when (new.table_session_id is not null and new.service_charge_removed <> old.service_charge_removed)
  execute function private.follow_service_charge_choice();

-- Refuses a payment that would charge the table a second time, or settle it without the charge.
create function private.collect_fixed_charge() returns trigger
language plpgsql as $$
declare
  v_session table_sessions := (select session from table_sessions session where id = new.table_session_id);
  v_is_charged boolean := new.restaurant_service_fee_amount > 0;
begin
  if coalesce(private.fixed_charge_amount(new.restaurant_id), 0) = 0 then
    return null;
  end if;
  if (v_is_charged and v_session.fixed_charge = 'paid') or (
    not v_is_charged and v_session.fixed_charge = 'due' and new.order_source = 'pos' and new.food_subtotal_amount > 0
    and private.fixed_charge_bearer(v_session) is null
  ) then
    raise exception 'The service charge of this table has changed. Close payment and reopen it to see the new total.';
  end if;
  update table_sessions set fixed_charge = 'paid' where id = v_session.id and v_is_charged;
  return null;
end $$;

create trigger collect_fixed_charge after update of payment_status on orders
  for each row when (
    new.table_session_id is not null and old.payment_status = 'not_paid' and new.payment_status = 'payment_confirmed'
  )
  execute function private.collect_fixed_charge();
