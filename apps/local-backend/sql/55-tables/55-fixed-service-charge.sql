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

-- Its till shows the ticket no longer, but a guest's phone does.
create function private.is_left_to_link(p_tab tabs) returns boolean
language sql stable as $$
  select private.lease_holder(p_tab) is null and exists (select from private.payment_links where tab_id = p_tab.id)
$$;

-- The ticket that has the charge keeps it. Guests' own QR orders have none, until staff put it there.
create function private.fixed_charge_bearer(p_session table_sessions) returns uuid
language sql stable as $$
  select id from unnest(private.bill_tabs(p_session.id)) tab
  where p_session.fixed_charge = 'due'
    and subtotal_amount > discount_amount
    and (id is not distinct from p_session.fixed_charge_tab_id or not exists (select from private.qr_table_guests where tab_id = tab.id))
  order by
    id is not distinct from p_session.fixed_charge_tab_id desc, service_charge_amount > 0 desc,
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
  update table_sessions set fixed_charge_tab_id = v_bearer_id, fixed_charge_asked_at = null
  where id = p_session_id and v_bearer_id is not null and fixed_charge_tab_id is distinct from v_bearer_id;
  perform private.store_fixed_charge(tab) from unnest(private.billed_tabs(v_session)) tab
  where (not private.is_ticket_held(tab) or v_session.fixed_charge = 'paid' and private.is_left_to_link(tab))
    -- Taking the charge off tickets that are all free of charge would waive it for those still to come.
    and (v_bearer_id is not null or v_session.fixed_charge <> 'due');
  -- An empty ticket would show the charge with its first line.
  update tabs set service_charge_removed = true
  where table_session_id = p_session_id and status = 'open' and subtotal_amount = 0 and not service_charge_removed
    and (v_bearer_id is not null or v_session.fixed_charge <> 'due')
    and not private.is_ticket_held(tabs);
end $$;

-- Whether a guest may be paying the charge at this moment, by a link or at another till. Neither says when it is given
-- up, so each counts for two minutes.
create function private.is_fixed_charge_being_paid(p_session table_sessions, p_bearer tabs) returns boolean
language sql stable as $$
  select (
    p_session.fixed_charge_asked_at > since
    and p_session.fixed_charge_asked_by is distinct from private.device_id()
    and private.is_ticket_held(p_bearer)
  ) or exists (
    select from private.payment_links join pos_payment_link_status using (tab_id)
    where tab_id = p_bearer.id and amount = p_bearer.total_amount and sent_at > since
  )
  from (values (private.now(p_session.restaurant_id) - interval '2 minutes')) as lately(since)
$$;

-- Called as a ticket's checkout opens. The charge goes with the first ticket to be paid, since the others may yet be
-- voided or moved. Two guests are not asked for it at once: a card is charged before its payment can be refused.
create function private.bring_fixed_charge_to(p_tab tabs) returns void
language plpgsql as $$
declare
  v_session table_sessions := (select session from table_sessions session where id = p_tab.table_session_id);
  v_bearer tabs := (select tabs from tabs where id = private.fixed_charge_bearer(v_session));
begin
  if private.fixed_charge_amount(p_tab.restaurant_id) > 0
    and v_bearer.id is not null
    and p_tab.subtotal_amount > p_tab.discount_amount
    and (v_bearer.id = p_tab.id or not exists (select from private.qr_table_guests where tab_id = p_tab.id))
  then
    if v_bearer.id <> p_tab.id and private.is_fixed_charge_being_paid(v_session, v_bearer) then
      raise exception 'Ticket % is being paid with this table’s service charge. Finish that payment, or try again in two minutes.',
        private.tab_title(v_bearer);
    end if;
    update table_sessions
    set fixed_charge_tab_id = p_tab.id,
        fixed_charge_asked_at = private.now(restaurant_id),
        fixed_charge_asked_by = private.device_id()
    where id = v_session.id;
  end if;
  perform private.place_fixed_charge(v_session.id);
end $$;

-- Asked by the till that holds a saved draft, as it opens its checkout: whether the ticket is to be paid with the
-- table's fixed charge. The till then saves it so. Null where there is none, or nothing to charge it on.
create function claim_pos_ticket_service_charge(p_tab_id uuid) returns boolean
language plpgsql security definer set search_path = public as $$
declare
  v_tab tabs := private.lock_tab(p_tab_id);
  v_bears boolean;
begin
  perform private.assert_tab_editable(v_tab);
  if v_tab.table_session_id is null
    or v_tab.subtotal_amount <= v_tab.discount_amount
    or private.fixed_charge_amount(v_tab.restaurant_id) is null
  then
    return null;
  end if;
  perform private.bring_fixed_charge_to(v_tab);
  -- Once it has been set to nothing, a till may still show what it was.
  v_bears := private.fixed_charge_amount(v_tab.restaurant_id) > 0 and p_tab_id is not distinct from
    private.fixed_charge_bearer(private.open_session(v_tab.restaurant_id, v_tab.table_session_id));
  -- A ticket that waits for its timer cannot be saved, so its till reads it again instead.
  perform private.store_fixed_charge(private.with_fixed_charge(v_tab, v_bears)) where v_tab.fire_scheduled_at is not null;
  return v_bears;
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
      when 'due' then new.service_charge_removed and (new.id = session.fixed_charge_tab_id or not exists (
        select from unnest(private.bill_tabs(session.id)) other
        where other.id <> new.id and (other.id = session.fixed_charge_tab_id or other.service_charge_amount > 0)
      ))
    end;
  return null;
end $$;

create trigger follow_service_charge_choice after update of service_charge_removed on tabs
  for each row when (new.table_session_id is not null and new.service_charge_removed <> old.service_charge_removed)
  execute function private.follow_service_charge_choice();

-- The parties that had paid or waived their charge when a ticket left them.
create table private.left_fixed_charges (
  tab_id uuid references tabs on delete cascade,
  session_id uuid references table_sessions on delete cascade,
  primary key (tab_id, session_id)
);

-- A table is free once its last unpaid ticket has left. If that was a mistake, staff seat the same party there anew.
create function private.bring_back_fixed_charge() returns trigger
language plpgsql as $$
begin
  insert into private.left_fixed_charges (tab_id, session_id)
  select new.id, id from table_sessions where id = old.table_session_id and fixed_charge <> 'due'
  on conflict do nothing;
  update table_sessions session set fixed_charge = former.fixed_charge
  from private.left_fixed_charges join table_sessions former on former.id = session_id
  where session.id = new.table_session_id
    and session.fixed_charge = 'due'
    and former.ended_at is not null
    and former.table_id = session.table_id
    and tab_id = new.id
    and not exists (select from unnest(private.bill_tabs(session.id)) other where other.id <> new.id);
  return null;
end $$;

create trigger bring_back_fixed_charge after update of table_session_id on tabs
  for each row when (old.table_session_id is distinct from new.table_session_id)
  execute function private.bring_back_fixed_charge();

create function private.refuse_stale_fixed_charge() returns void
language plpgsql as $$
begin
  raise exception 'The service charge of this table has changed. Close payment and reopen it to see the new total.';
end $$;

-- The charge is paid no more than once.
create function private.collect_fixed_charge() returns trigger
language plpgsql as $$
begin
  if private.fixed_charge_amount(new.restaurant_id) > 0 then
    update table_sessions set fixed_charge = 'paid' where id = new.table_session_id and fixed_charge <> 'paid';
    perform private.refuse_stale_fixed_charge() where not found;
  end if;
  return null;
end $$;

create trigger collect_fixed_charge after update of payment_status on orders
  for each row when (
    new.table_session_id is not null and old.payment_status = 'not_paid' and new.payment_status = 'payment_confirmed'
    and new.restaurant_service_fee_amount > 0
  )
  execute function private.collect_fixed_charge();

-- And no payment leaves it due, but for guests' own QR orders. Checked at the commit: a table pays many tickets at once.
create function private.require_fixed_charge() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  perform private.refuse_stale_fixed_charge() from table_sessions
  where id = new.table_session_id
    and fixed_charge = 'due'
    and private.fixed_charge_amount(restaurant_id) > 0
    and not exists (select from private.qr_table_guests where tab_id = new.pos_tab_id);
  return null;
end $$;

create constraint trigger require_fixed_charge after update of payment_status on orders deferrable initially deferred
  for each row when (
    new.table_session_id is not null and old.payment_status = 'not_paid' and new.payment_status = 'payment_confirmed'
    and new.food_subtotal_amount > 0
  )
  execute function private.require_fixed_charge();
