-- The kitchen display watches `orders` alone, so whatever changes a ticket has to touch that row.
create function private.touch_orders() returns trigger
language plpgsql set search_path = public as $$
begin
  update orders set updated_at = updated_at where id in (select order_id from changed);
  return null;
end $$;

-- Once for each statement, so that a ticket of ten lines is one change and not ten.
create procedure private.touch_orders_on_change(p_table regclass)
language plpgsql as $$
declare
  v_event text;
begin
  foreach v_event in array array['insert', 'update', 'delete'] loop
    execute format(
      'create trigger touch_orders_on_%1$s after %1$s on %2$s referencing %3$s table as changed
         for each statement execute function private.touch_orders()',
      v_event, p_table, case v_event when 'delete' then 'old' else 'new' end
    );
  end loop;
end $$;

call private.touch_orders_on_change('order_items');
call private.touch_orders_on_change('payment_transactions');

-- Enough to sort, filter and count an order, but not to draw its card.
create function private.order_summary(p_order orders) returns jsonb
language sql stable set search_path = public as $$
  select jsonb_build_object(
    'kds_summary', true, 'id', p_order.id, 'is_test', p_order.is_test, 'status', p_order.status,
    'payment_status', p_order.payment_status, 'fulfillment_type', p_order.fulfillment_type,
    'order_number', p_order.order_number, 'daily_order_number', p_order.daily_order_number,
    'session_ticket_number', p_order.session_ticket_number,
    'placed_at', p_order.placed_at, 'scheduled_for', p_order.scheduled_for, 'updated_at', p_order.updated_at,
    'kds_revision', p_order.kds_revision, 'kds_completed_at', p_order.kds_completed_at,
    'fulfillment_snapshot', jsonb_build_object('pay_later', p_order.fulfillment_snapshot -> 'pay_later'),
    'order_items', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'source_item_id', source_item_id, 'title_snapshot', title_snapshot, 'quantity', quantity,
        'kds_status', kds_status,
        'configuration_snapshot', jsonb_build_object('expedited', configuration_snapshot -> 'expedited')
      ) order by position), '[]')
      from order_items where order_id = p_order.id
    )
  )
$$;

-- The display keeps to its business day, which began less than two days ago whatever the opening hours. What is still
-- to be paid can be collected nowhere else, and an office may settle its lunches at the end of the month.
create function private.list_kitchen_orders(p_restaurant_id uuid, p_is_test boolean, p_as_index boolean) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  v_now timestamptz := private.now(p_restaurant_id);
begin
  perform private.assert_access(p_restaurant_id);
  return private.order_feed(p_restaurant_id, (
    select jsonb_agg(
      case when p_as_index then private.order_summary(orders) else private.order_row(orders) end order by placed_at
    )
    from orders
    where restaurant_id = p_restaurant_id and is_test = p_is_test and not private.is_called_off(status)
      and coalesce(scheduled_for, placed_at) > v_now - interval '5 weeks'
      and (
        payment_status = 'not_paid' and fulfillment_snapshot @> '{"pay_later": true}'
        or coalesce(scheduled_for, placed_at) > v_now - interval '48 hours'
          and (kds_completed_at is null or kds_completed_at >= v_now - interval '24 hours')
      )
  ));
end $$;

-- Whatever their age or status: checkouts read their receipts here too.
create function private.read_kitchen_orders(p_restaurant_id uuid, p_is_test boolean, p_ids uuid[]) returns jsonb
language plpgsql stable security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  return private.order_feed(p_restaurant_id, (
    select jsonb_agg(private.order_row(orders) order by placed_at)
    from orders
    where restaurant_id = p_restaurant_id and is_test = p_is_test and id = any (p_ids)
  ));
end $$;
