-- A table's discount and service charge live in its tabs, in the form that the order screen saves, so they survive
-- its next save and go with a ticket that is paid alone. The app has the same rules for an order, in `tabs/model`:
-- `itemDiscount`, `orderLines`, `orderTax` and `serviceCharge`.

-- The tabs that make up a bill, in its order: drafts that have lines, and fired tickets that are unpaid.
create function private.bill_tabs(p_session_id uuid) returns tabs[]
language sql stable as $$
  select array(
    select tabs from tabs
    where table_session_id = p_session_id
      and case status
        when 'open' then exists (select from tab_items where tab_id = tabs.id)
        else exists (select from orders where pos_tab_id = tabs.id and private.is_unpaid(orders))
      end
    order by session_ticket_number, id
  )
$$;

-- Shares in proportion to the weights. Running totals are rounded, and not the shares, so these add up exactly.
create function private.spread(p_amount bigint, p_weights bigint[]) returns integer[]
language sql immutable as $$
  select array_agg(coalesce(
    round(p_amount * so_far / nullif(whole, 0)) - round(p_amount * (so_far - weight) / nullif(whole, 0)), 0
  )::integer order by place)
  from (
    select place, weight, sum(weight) over (order by place) as so_far, sum(weight) over () as whole
    from unnest(p_weights) with ordinality as weights(weight, place)
  ) running
$$;

-- What a tab's lines still cost without their modifiers.
create function private.tab_base_total(p_tab_id uuid) returns bigint
language sql stable as $$
  select coalesce(sum(least(greatest(line."unitPriceMinor" - extras, 0) * line.quantity, line."totalMinor")), 0)::bigint
  from tab_items
  cross join jsonb_to_record(configuration)
    as line(quantity integer, "unitPriceMinor" integer, "totalMinor" integer, modifiers jsonb, tweaks jsonb)
  cross join lateral (
    select coalesce(sum(extra."unitPriceMinor" * coalesce(extra.quantity, 1)), 0)
    from jsonb_to_recordset(coalesce(line.modifiers, '[]') || coalesce(line.tweaks, '[]'))
      as extra("unitPriceMinor" integer, quantity integer)
  ) as priced(extras)
  where tab_id = p_tab_id
$$;

create function private.discount_amount(p_discount jsonb, p_basis bigint) returns bigint
language plpgsql immutable as $$
declare
  v_mode text := p_discount ->> 'mode';
  v_value numeric := p_discount ->> 'value';
begin
  if p_discount is null then
    return 0;
  elsif not coalesce(v_mode in ('amount', 'percent', 'fixed_price', 'foc') and v_value >= 0, false) then
    raise exception 'This discount is not valid.';
  end if;
  return case v_mode
    when 'foc' then p_basis
    when 'percent' then round(p_basis * least(v_value, 10000) / 10000)
    when 'fixed_price' then p_basis - least(v_value, p_basis)
    else least(v_value, p_basis)
  end;
end $$;

-- The tax on a tab's lines once its discount is shared out over them, the last line taking what is left.
create function private.tab_tax(p_tab tabs, p_restaurant restaurants) returns integer
language plpgsql stable as $$
declare
  v_net bigint := p_tab.subtotal_amount - p_tab.discount_amount;
  v_unshared bigint := v_net;
  v_share bigint;
  v_line record;
  v_tax integer := 0;
begin
  for v_line in
    select
      (configuration ->> 'totalMinor')::bigint as total,
      case tax_category
        when 'standard' then p_restaurant.standard_tax_rate when 'reduced' then p_restaurant.reduced_tax_rate else 0
      end as rate,
      tab_items.position = max(tab_items.position) over () as is_last
    from tab_items
    left join items on items.restaurant_id = p_tab.restaurant_id and items.id::text = configuration ->> 'itemId'
    where tab_id = p_tab.id and p_tab.subtotal_amount > 0
    order by tab_items.position
  loop
    v_share := case when v_line.is_last then v_unshared else v_line.total * v_net / p_tab.subtotal_amount end;
    v_unshared := v_unshared - v_share;
    v_tax := v_tax
      + round(v_share * v_line.rate / (100 + case when p_restaurant.tax_inclusive_pricing then v_line.rate else 0 end));
  end loop;
  return v_tax;
end $$;

-- Replaces the tabs' discounts with their shares of the table's, which go with their tickets. Null removes them.
create function private.discount_bill(p_session_id uuid, p_discount jsonb) returns void
language plpgsql as $$
declare
  v_tabs tabs[] := private.bill_tabs(p_session_id);
  v_bases bigint[] := array(
    select case when p_discount @> '{"excludeModifiers": true}' then private.tab_base_total(id) else subtotal_amount end
    from unnest(v_tabs)
  );
  v_amount bigint := private.discount_amount(p_discount, (select sum(base) from unnest(v_bases) base)::bigint);
  v_shares integer[] := private.spread(v_amount, v_bases);
  v_own jsonb;
begin
  for place in 1 .. cardinality(v_tabs) loop
    v_own := jsonb_build_object(
      'mode', 'amount', 'value', v_shares[place], 'amountMinor', v_shares[place], 'excludeModifiers', false, 'isOfTable', true
    );
    update tabs
    set discount_amount = v_shares[place],
        discount = case
          -- Where campaigns are in play, the order screen restores staff's discount from their state.
          when discount ? 'campaignState' then v_own || jsonb_build_object(
            'campaignState',
            discount -> 'campaignState' || jsonb_build_object('manual', case when v_shares[place] > 0 then v_own end)
          )
          when v_shares[place] > 0 then v_own
        end
    where id = (v_tabs[place]).id;
  end loop;
end $$;

create function private.has_fixed_charge(p_restaurant_id uuid) returns boolean
language sql stable as $$
  select service_charge_type = 'amount' from restaurants where id = p_restaurant_id
$$;

-- Puts the service charge on a bill, or takes it off. A fixed one is due once, and goes on the largest ticket.
create function private.charge_bill_for_service(p_session table_sessions, p_is_charged boolean) returns void
language plpgsql as $$
declare
  v_tabs tabs[] := private.bill_tabs(p_session.id);
  v_qr_ids uuid[] := array(select tab_id from private.qr_table_guests where session_id = p_session.id and tab_id is not null);
  v_bearer_id uuid;
begin
  if p_is_charged and private.has_fixed_charge(p_session.restaurant_id) then
    if exists (
      select from orders
      where table_session_id = p_session.id and payment_status <> 'not_paid' and restaurant_service_fee_amount > 0
    ) then
      raise exception 'This table has already paid its service charge.';
    end if;
    select id into v_bearer_id from unnest(v_tabs)
    order by id = any (v_qr_ids), subtotal_amount - discount_amount desc, session_ticket_number limit 1;
  end if;
  update tabs set service_charge_removed = not p_is_charged or id <> coalesce(v_bearer_id, id)
  where table_session_id = p_session.id and (status = 'open' or id in (select id from unnest(v_tabs)))
    -- Guests' own QR orders had none before staff took it off. They get one where there is nothing else to put it on.
    and not (p_is_charged and id = any (v_qr_ids) and exists (select from unnest(v_tabs) tab where tab.id <> all (v_qr_ids)));
end $$;

-- A percentage is rounded for each tab, as on the order screen: any other share would be undone by its next save.
create function private.tab_service_charge(p_tab tabs, p_restaurant restaurants) returns integer
language sql immutable as $$
  select case
    when p_tab.service_charge_removed or net <= 0 then 0
    when p_restaurant.service_charge_type = 'amount' then p_restaurant.service_charge_amount
    else round(net * p_restaurant.service_charge_rate / 100)::integer
  end
  from (values (p_tab.subtotal_amount - p_tab.discount_amount)) as priced(net)
$$;

-- Whether staff have taken the service charge off what was ordered at this table, and so off its next ticket. Guests' own
-- QR orders never had one, and what they had at the bar says nothing of what is served here.
create function private.is_service_charge_removed(p_session table_sessions) returns boolean
language sql stable as $$
  select coalesce(bool_and(service_charge_removed), false) from unnest(private.bill_tabs(p_session.id)) tab
  where opened_at >= p_session.started_at and not exists (select from private.qr_table_guests where tab_id = tab.id)
$$;

-- Works out a tab's service charge, tax and total again, and those of the order that it has become.
create function private.reprice_tab(p_tab_id uuid) returns void
language plpgsql as $$
declare
  v_tab tabs := (select tabs from tabs where id = p_tab_id);
  v_restaurant restaurants := (select restaurants from restaurants where id = v_tab.restaurant_id);
  v_net integer := v_tab.subtotal_amount - v_tab.discount_amount;
  v_charge integer := private.tab_service_charge(v_tab, v_restaurant);
  v_tax integer := private.tab_tax(v_tab, v_restaurant);
  v_total integer := v_net + v_charge + case when v_restaurant.tax_inclusive_pricing then 0 else v_tax end;
begin
  update tabs set service_charge_amount = v_charge, tax_amount = v_tax, total_amount = v_total where id = p_tab_id;
  -- An order's discount includes those of its lines, so it moves by as much as its subtotal does.
  update orders
  set discount_amount = discount_amount + food_subtotal_amount - v_net,
      food_subtotal_amount = v_net,
      restaurant_service_fee_amount = v_charge,
      tax_amount = v_tax,
      customer_total_amount = v_total
  where pos_tab_id = p_tab_id;
end $$;

-- A table pays a fixed service charge once. A ticket that comes to one where another bears it, or has been paid with it,
-- starts without. One that was left empty, or is free of charge, hands it on.
create function private.charge_table_once(p_tab tabs) returns void
language plpgsql as $$
begin
  if p_tab.service_charge_removed
    or not private.has_fixed_charge(p_tab.restaurant_id)
    or exists (select from orders where pos_tab_id = p_tab.id and payment_status <> 'not_paid')
  then
    return;
  elsif exists (
    select from tabs other
    where table_session_id = p_tab.table_session_id and id <> p_tab.id and status <> 'voided' and not service_charge_removed
      and (service_charge_amount > 0 or status = 'open' and private.lease_holder(other) is not null)
      and not exists (select from orders where pos_tab_id = other.id and private.is_called_off(orders.status))
  ) then
    update tabs set service_charge_removed = true where id = p_tab.id;
    perform private.reprice_tab(p_tab.id);
  else
    update tabs set service_charge_removed = true
    where table_session_id = p_tab.table_session_id and id <> p_tab.id and service_charge_amount = 0;
  end if;
end $$;
