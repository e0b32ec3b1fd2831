-- A tab has one link. Whoever knows its token can pay it, so the app only sees how far it has got.
create table private.payment_links (
  tab_id uuid primary key references tabs on delete cascade,
  restaurant_id uuid not null references restaurants on delete cascade,
  token text not null unique default replace(gen_random_uuid()::text, '-', ''),
  -- What the guest was asked for. A link is no longer good once the order comes to anything else.
  amount integer not null,
  is_test boolean not null,
  register_id uuid references pos_registers,
  payment_id uuid references payment_transactions on delete cascade,
  last_sent_at timestamptz not null
);
create index on private.payment_links (restaurant_id);

create table pos_payment_link_status (
  tab_id uuid primary key references private.payment_links on delete cascade,
  restaurant_id uuid not null references restaurants on delete cascade,
  sent_at timestamptz,
  opened_at timestamptz,
  paid_at timestamptz
);
call private.secure_table('pos_payment_link_status');
call private.publish_changes('pos_payment_link_status');

-- What is still to pay for a tab, as a draft or as an order; null once it is paid or cancelled.
create function private.amount_due(p_tab tabs) returns integer
language sql as $$
  select case
    when p_tab.status = 'open' then p_tab.total_amount
    when private.is_unpaid(placed) then customer_total_amount
  end
  from private.order_of_tab(p_tab) placed
$$;

-- What the guest sees of a link. Its state is "payable", "paid", "changed" or "closed".
create function private.link_details(p_link private.payment_links) returns jsonb
language sql as $$
  select jsonb_build_object(
    'token', p_link.token,
    'tabId', tabs.id,
    'restaurantId', restaurants.id,
    'restaurantName', restaurants.name,
    'title', private.tab_title(tabs),
    'currency', tabs.currency,
    'totalAmountMinor', p_link.amount,
    'placedAt', tabs.opened_at,
    'isTest', p_link.is_test,
    'state', case
      when p_link.payment_id is not null then 'paid'
      when due is null then 'closed'
      when due <> p_link.amount then 'changed'
      else 'payable'
    end
  )
  from tabs
  join restaurants on restaurants.id = tabs.restaurant_id
  cross join private.amount_due(tabs) due
  where tabs.id = p_link.tab_id
$$;

-- Asking again answers the same link, unless the order has changed: the old one, with its old amount, then dies.
create function private.issue_payment_link(p_tab_id uuid, p_is_test boolean) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_tab tabs := private.lock_tab(p_tab_id);
  v_order orders := private.order_of_tab(v_tab);
  v_amount integer := private.amount_due(v_tab);
  v_is_test boolean := p_is_test and coalesce(v_order.is_test, true);
  v_now timestamptz := private.now(v_tab.restaurant_id);
begin
  if v_tab.status <> 'open' then
    perform private.assert_payable(v_order);
  end if;
  perform private.assert_has_lines(v_tab);
  perform private.assert_total_shown(v_amount);
  if v_amount = 0 then
    raise exception 'There is nothing to pay. Complete this order as a cash payment.';
  end if;

  delete from private.payment_links where tab_id = p_tab_id and (amount, is_test) <> (v_amount, v_is_test);
  -- The web API is not told the register: it is the one that is working on the tab, else the one that opened it.
  insert into private.payment_links (tab_id, restaurant_id, amount, is_test, last_sent_at, register_id)
  values (p_tab_id, v_tab.restaurant_id, v_amount, v_is_test, v_now, coalesce(
    (select id from pos_registers where restaurant_id = v_tab.restaurant_id and device_id = private.lease_holder(v_tab)),
    v_tab.register_id
  ))
  on conflict (tab_id) do update set last_sent_at = excluded.last_sent_at;
  insert into pos_payment_link_status (tab_id, restaurant_id, sent_at)
  values (p_tab_id, v_tab.restaurant_id, v_now)
  on conflict (tab_id) do update set sent_at = excluded.sent_at;

  return private.link_details(link) from private.payment_links link where tab_id = p_tab_id;
end $$;

-- Nobody can pay a link while its order comes to something else.
create function private.mark_link_good() returns trigger
language plpgsql as $$
begin
  update pos_payment_link_status status
  set sent_at = case when link.amount = new.total_amount then link.last_sent_at end
  from private.payment_links link
  where link.tab_id = new.id and status.tab_id = new.id and link.payment_id is null;
  return null;
end $$;
create trigger mark_link_good after update of total_amount on tabs for each row
when (new.total_amount <> old.total_amount and new.status = 'open')
execute function private.mark_link_good();

-- The guest opens a link and, with `p_pay`, pays it. Null for a token that is not known.
create function private.visit_payment_link(p_token text, p_pay boolean) returns jsonb
language plpgsql set search_path = public as $$
declare
  v_tab tabs;
  v_link private.payment_links;
  v_order orders;
  v_staff_id uuid;
begin
  -- The locks that payments at the counter take, so only one of the two can be made.
  perform private.take_turn(restaurant_id) from private.payment_links where token = p_token;
  select * into v_tab from tabs
  where id = (select tab_id from private.payment_links where token = p_token)
  for no key update;
  select * into v_link from private.payment_links where token = p_token;
  if not found then
    return null;
  end if;
  update pos_payment_link_status set opened_at = private.now(restaurant_id) where tab_id = v_tab.id and opened_at is null;

  if p_pay and private.link_details(v_link) ->> 'state' = 'payable' then
    v_staff_id := coalesce(v_tab.closed_by_staff_id, v_tab.opened_by_staff_id);
    if v_tab.status = 'open' then
      v_order := private.place_order(v_tab, v_staff_id, v_link.is_test);
    else
      v_order := private.order_of_tab(v_tab);
    end if;
    v_link.payment_id := (private.take_payment(v_order, 'link', v_staff_id, v_link.register_id, v_link.is_test)).id;
    update private.payment_links set payment_id = v_link.payment_id where tab_id = v_tab.id;
    update pos_payment_link_status set paid_at = private.now(restaurant_id) where tab_id = v_tab.id;
  end if;
  return private.link_details(v_link);
end $$;

create function private.payment_link_confirmation(p_tab_id uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  v_payment payment_transactions;
begin
  select payment.* into v_payment
  from private.payment_links link join payment_transactions payment on payment.id = payment_id
  where tab_id = p_tab_id and link.restaurant_id = any (private.restaurants_of(auth.uid()));
  if not found then
    raise exception 'This payment link has not been paid.' using errcode = 'PT404';
  end if;
  return private.checkout_payment(v_payment);
end $$;
