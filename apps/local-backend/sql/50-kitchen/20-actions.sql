-- Sets one item's status, or with a null id every item's. Answers when the order then counts as completed.
create function private.set_prep_status(p_order orders, p_item_id uuid, p_status text) returns timestamptz
language plpgsql set search_path = public as $$
begin
  update order_items set kds_status = p_status where order_id = p_order.id and id = coalesce(p_item_id, id);
  if p_item_id is not null and not found then
    raise exception 'This item is no longer on the ticket.';
  end if;
  if (select bool_and(kds_status = 'ready') from order_items where order_id = p_order.id) then
    -- Ahead, so that the card stays up while a wrong tap can be undone.
    return coalesce(p_order.kds_completed_at, private.now(p_order.restaurant_id) + interval '5 seconds');
  end if;
  return null;
end $$;

create function pos_kds_action(
  p_restaurant_id uuid,
  p_is_test boolean,
  p_order_id uuid,
  p_expected_revision integer,
  p_action text,
  p_item_id uuid default null,
  p_item_status text default null
) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  v_order orders;
  v_needs_acceptance boolean;
begin
  perform private.assert_access(p_restaurant_id);
  select * into v_order from orders
  where id = p_order_id and restaurant_id = p_restaurant_id and is_test = p_is_test and not private.is_called_off(status)
  for no key update;
  if not found then
    raise exception 'This order is no longer in the kitchen.';
  end if;
  if v_order.kds_revision is distinct from p_expected_revision then
    raise exception 'This ticket was changed on another display.' using errcode = 'PT409';
  end if;

  v_needs_acceptance := v_order.status in ('pending', 'payment_confirmed');
  if p_action = 'accept' then
    if v_needs_acceptance then
      v_order.status := 'accepted';
    end if;
  elsif v_needs_acceptance then
    raise exception 'Accept this order first.';
  elsif p_action = 'complete' then
    v_order.kds_completed_at := private.set_prep_status(v_order, null, 'ready');
  elsif p_action = 'reopen' then
    v_order.kds_completed_at := private.set_prep_status(v_order, null, 'pending');
  elsif p_action = 'item_status' and p_item_id is not null and p_item_status in ('pending', 'working', 'ready') then
    v_order.kds_completed_at := private.set_prep_status(v_order, p_item_id, p_item_status);
  else
    raise exception 'This is not a kitchen action.';
  end if;

  update orders
  set status = v_order.status, kds_completed_at = v_order.kds_completed_at, kds_revision = kds_revision + 1
  where id = p_order_id
  returning * into v_order;
  return jsonb_build_object('order', private.order_row(v_order));
end $$;
