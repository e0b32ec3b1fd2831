-- Payments in the words of the transactions screen, which it also filters and sorts by.
create view private.listed_payments as
  select
    payment.*,
    coalesce(provider_payment_id, id::text) as reference,
    method,
    -- The app's `paymentDisplayStatus` is the same rule.
    case
      when dispute_status in ('under_review', 'needs_response', 'warning_needs_response', 'warning_under_review')
        then 'disputed'
      when dispute_status = 'lost' then 'dispute_lost'
      when refunded_amount > 0 and refunded_amount >= amount then 'refunded'
      when refunded_amount > 0 then 'partially_refunded'
      when dispute_status = 'won' then 'dispute_won'
      when status = 'pending' and method = 'cash' then 'success_cash_due'
      else status
    end as display_status
  from payment_transactions payment
  cross join lateral (
    select case provider
      when 'external_card' then provider
      when 'pay_on_collection' then 'cash'
      else coalesce(nullif(payment_method, ''), provider)
    end
  ) as paid_by(method);

create function private.transaction_payment(p_payment private.listed_payments) returns jsonb
language sql stable as $$
  select jsonb_strip_nulls(jsonb_build_object(
    'id', p_payment.id,
    'type', p_payment.type,
    'amount', p_payment.amount,
    'refundedAmount', p_payment.refunded_amount,
    'reference', p_payment.reference,
    'providerChargeId', p_payment.provider_charge_id,
    'provider', p_payment.provider,
    'paymentMethod', p_payment.method,
    'card', case
      when p_payment.card_brand is not null
      then jsonb_build_object('brand', p_payment.card_brand, 'last4', p_payment.card_last4)
    end,
    'status', p_payment.status,
    'isTest', p_payment.is_test,
    'createdAt', p_payment.created_at
  )) || jsonb_build_object('disputeStatus', p_payment.dispute_status)
$$;

-- One text for each choice made on a line: "Large", "2 × Bacon", "No onions". The choices made on the item behind a
-- modifier, such as a meal's burger, follow that modifier.
create function private.line_options(p_restaurant_id uuid, p_configuration jsonb) returns text[]
language plpgsql stable set search_path = public as $$
begin
  return
    array(
      select title
      from jsonb_path_query(p_configuration, '$.variations[*].variationId') with ordinality as chosen(variation_id, place)
      cross join lateral (
        select id, title from item_variations where restaurant_id = p_restaurant_id
        union
        select id, title from variations where restaurant_id = p_restaurant_id
      ) offered
      where offered.id::text = variation_id #>> '{}'
      order by place
    )
    || array(
      select unnest(
        concat(nullif(modifier ->> 'quantity', '1') || ' × ', modifier ->> 'modifierTitle')
        || private.line_options(p_restaurant_id, modifier -> 'nestedItem')
      )
      from jsonb_path_query(p_configuration, '$.modifiers[*]') modifier
    )
    || array(select jsonb_path_query(p_configuration, '$.tweaks[*].text') #>> '{}');
end $$;

create function private.transaction_order(p_order orders, p_locale text) returns jsonb
language sql stable set search_path = public as $$
  select jsonb_build_object(
    'id', p_order.id,
    'orderNumber', p_order.order_number,
    'dailyOrderNumber', p_order.daily_order_number,
    'status', p_order.status,
    'paymentStatus', p_order.payment_status,
    'orderType', p_order.fulfillment_type,
    'placedAt', p_order.placed_at,
    'locale', p_locale,
    'currency', p_order.currency,
    'customerId', p_order.customer_id,
    'customerName', coalesce(
      nullif(p_order.customer_snapshot ->> 'full_name', ''),
      (select nullif(full_name, '') from customers where id = p_order.customer_id),
      'Guest customer'
    ),
    'customerPhone', p_order.customer_snapshot ->> 'phone_e164',
    'deliveryZoneName', p_order.fulfillment_snapshot ->> 'zone_name',
    'deliveryAddress', nullif(concat_ws(
      ', ',
      p_order.fulfillment_snapshot ->> 'address_line_1', p_order.fulfillment_snapshot ->> 'address_line_2',
      p_order.fulfillment_snapshot ->> 'city', p_order.fulfillment_snapshot ->> 'postal_code'
    ), ''),
    'deliveryInstructions', p_order.fulfillment_snapshot ->> 'instructions',
    'requestUtensils', p_order.request_utensils,
    -- Stored after discounts; shown before them, so that the lines beneath it add up to the total.
    'subtotalAmount', p_order.food_subtotal_amount + p_order.discount_amount,
    'deliveryFeeAmount', p_order.delivery_fee_amount,
    'serviceFeeAmount', p_order.restaurant_service_fee_amount,
    'tipAmount', p_order.tip_amount,
    'discountAmount', p_order.discount_amount,
    'taxLabel', p_order.tax_abbreviation,
    'taxInclusive', p_order.tax_inclusive,
    'taxAmount', p_order.tax_amount,
    'totalAmount', p_order.customer_total_amount,
    'items', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', id, 'title', title_snapshot, 'quantity', quantity,
        'options', private.line_options(restaurant_id, configuration_snapshot),
        'unitPriceAmount', unit_price_amount,
        -- Before its own discount, as the subtotal is.
        'lineTotalAmount', line_total_amount + coalesce((configuration_snapshot #>> '{discount,amountMinor}')::integer, 0)
      ) order by position), '[]')
      from order_items where order_id = p_order.id
    ),
    'payments', (
      select coalesce(jsonb_agg(private.transaction_payment(payment) order by created_at, id), '[]')
      from private.listed_payments payment where order_id = p_order.id
    )
  )
$$;

-- A payment with its whole order, as the list and the details drawer read it.
create function private.transaction_row(p_payment_id uuid) returns jsonb
language sql stable set search_path = public as $$
  select private.transaction_payment(payment) || jsonb_build_object(
    'currency', payment.currency,
    'locale', restaurants.locale,
    'orderNumber', orders.order_number,
    'order', private.transaction_order(orders, restaurants.locale)
  )
  from private.listed_payments payment
  join orders on orders.id = payment.order_id
  join restaurants on restaurants.id = payment.restaurant_id
  where payment.id = p_payment_id
$$;
