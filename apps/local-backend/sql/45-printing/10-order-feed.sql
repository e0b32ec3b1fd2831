-- An order with its items and payments, as the app reads it in a feed.
create function private.order_row(p_order orders) returns jsonb
language sql stable set search_path = public as $$
  select to_jsonb(p_order) || jsonb_build_object(
    'order_items', (
      select coalesce(jsonb_agg(to_jsonb(item) order by item.position), '[]')
      from order_items item where item.order_id = p_order.id
    ),
    'payment_transactions', (
      select coalesce(jsonb_agg(to_jsonb(payment) order by payment.created_at), '[]')
      from payment_transactions payment where payment.order_id = p_order.id
    )
  )
$$;

-- A list of such rows with what is needed to read them: the variations that their items name at any depth, the
-- groups of those, and the restaurant.
create function private.order_feed(p_restaurant_id uuid, p_rows jsonb) returns jsonb
language sql stable set search_path = public as $$
  with named as (
    select id, title, variation_group_id
    from (
      select id, title, variation_group_id from variations where restaurant_id = p_restaurant_id
      union all
      select id, title, variation_group_id from item_variations where restaurant_id = p_restaurant_id
    ) offered
    where id::text in (select jsonb_path_query(p_rows, 'strict $.**.variationId') #>> '{}')
  )
  select jsonb_build_object(
    'orders', coalesce(p_rows, '[]'),
    'variations', (select coalesce(jsonb_agg(to_jsonb(named) order by id), '[]') from named),
    'groups', (
      select coalesce(jsonb_agg(jsonb_build_object('id', id, 'title', title) order by id), '[]')
      from variation_groups where id in (select variation_group_id from named)
    ),
    'restaurant', jsonb_build_object(
      'name', name, 'friendly_id', friendly_id, 'timezone', timezone, 'operating_hours', operating_hours
    )
  )
  from restaurants where id = p_restaurant_id
$$;
