-- A fixed service charge is due once for a table, and one of its tabs carries it. These keep it so while tabs come
-- and go.

-- Gives a tab, with its unpaid order, the charge or, at 0, takes it off.
create function private.set_fixed_charge(p_tab_id uuid, p_amount integer) returns void
language sql as $$
  update tabs
  set service_charge_removed = p_amount = 0,
      service_charge_amount = p_amount,
      total_amount = total_amount - service_charge_amount + p_amount
  where id = p_tab_id;
  update orders
  set restaurant_service_fee_amount = p_amount,
      customer_total_amount = customer_total_amount - restaurant_service_fee_amount + p_amount
  where pos_tab_id = p_tab_id and private.is_unpaid(orders);
$$;

-- A second tab can still come by a fixed charge: it was opened while the bill was empty, or at another table. The
-- others then give theirs up, since the tab that is being saved has to stay as its screen shows it.
create function private.keep_one_fixed_charge() returns trigger
language plpgsql as $$
declare
  v_tab tabs;
begin
  for v_tab in
    with bill as (select * from unnest(private.bill_tabs(new.table_session_id)))
    select bill.* from bill join restaurants on restaurants.id = bill.restaurant_id and service_charge_type = 'amount'
    where bill.id <> new.id and not service_charge_removed and new.id in (select id from bill)
  loop
    perform private.set_fixed_charge(v_tab.id, 0);
  end loop;
  return null;
end $$;

create trigger keep_one_fixed_charge after update of service_charge_amount, table_session_id on tabs
  for each row when (new.table_session_id is not null and new.service_charge_amount > 0)
  execute function private.keep_one_fixed_charge();

-- A carrier that leaves the bill unpaid leaves the charge to another tab. A draft that another device holds is passed
-- over, since that device would ask the guest for less than is charged.
create function private.pass_on_fixed_charge(p_session_id uuid, p_carrier_id uuid, p_amount integer) returns void
language plpgsql as $$
declare
  v_bill tabs[] := private.bill_tabs(p_session_id);
  v_heir_id uuid;
begin
  if exists (select from unnest(v_bill) where id = p_carrier_id or service_charge_amount > 0)
    or exists (select from orders where pos_tab_id = p_carrier_id and payment_status <> 'not_paid')
  then
    return;
  end if;

  select tab.id into v_heir_id
  from unnest(v_bill) tab join restaurants on restaurants.id = tab.restaurant_id and service_charge_type = 'amount'
  where tab.subtotal_amount > tab.discount_amount and coalesce(private.lease_holder(tab) = private.device_id(), true)
  order by tab.status = 'open', tab.session_ticket_number
  limit 1;
  if found then
    perform private.set_fixed_charge(v_heir_id, p_amount);
  end if;
end $$;

-- These two run at the commit: a table that is voided or joined as a whole then has no bill left to charge.
create function private.pass_on_charge_of_tab() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  perform private.pass_on_fixed_charge(old.table_session_id, old.id, old.service_charge_amount);
  return null;
end $$;

create constraint trigger pass_on_fixed_charge after update on tabs deferrable initially deferred
  for each row when (
    old.table_session_id is not null and old.service_charge_amount > 0 and old.status <> 'voided'
    and (new.status = 'voided' or new.subtotal_amount = 0 or new.table_session_id is distinct from old.table_session_id)
  )
  execute function private.pass_on_charge_of_tab();

create function private.pass_on_charge_of_order() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  perform private.pass_on_fixed_charge(old.table_session_id, old.pos_tab_id, old.restaurant_service_fee_amount);
  return null;
end $$;

create constraint trigger pass_on_fixed_charge after update of status on orders deferrable initially deferred
  for each row when (
    old.table_session_id is not null and old.restaurant_service_fee_amount > 0
    and new.status <> old.status and new.status in ('declined', 'cancelled', 'voided')
  )
  execute function private.pass_on_charge_of_order();
