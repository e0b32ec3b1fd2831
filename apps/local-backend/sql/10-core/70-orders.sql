-- What was sent to the kitchen or paid for. Snapshots keep it readable whatever happens to the menu later.
create table orders (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  register_day_id uuid references pos_register_days,
  pos_tab_id uuid references tabs,
  table_session_id uuid references table_sessions,
  customer_id uuid references customers on delete set null,
  qr_round_id uuid,
  is_test boolean not null default false,

  order_number text not null,
  daily_order_number integer,
  session_ticket_number integer,
  -- "pos", or "storefront" for what guests order themselves.
  order_source text not null default 'pos',
  fulfillment_type fulfillment_type not null default 'to_go',
  status text not null default 'accepted' check (
    status in (
      'pending', 'payment_confirmed', 'accepted', 'in_delivery', 'delivered', 'declined', 'cancelled', 'voided'
    )
  ),
  -- "not_paid" until it is "payment_confirmed".
  payment_status text not null default 'not_paid',
  placed_at timestamptz not null,
  scheduled_for timestamptz,
  note text,
  request_utensils boolean not null default false,
  -- ticket_title, tab_number, note, course, pay_later, running_tab, unfired_at, unfired_by, unfired_tab_id, instructions
  -- and the address.
  fulfillment_snapshot jsonb not null default '{}',
  -- full_name and phone_e164.
  customer_snapshot jsonb not null default '{}',

  currency text not null default 'GBP',
  food_subtotal_amount integer not null default 0,
  discount_amount integer not null default 0,
  delivery_fee_amount integer not null default 0,
  restaurant_service_fee_amount integer not null default 0,
  tax_amount integer not null default 0,
  tax_abbreviation text not null default 'VAT',
  tax_inclusive boolean not null default true,
  tip_amount integer not null default 0,
  customer_total_amount integer not null default 0,

  kds_revision integer not null default 0,
  kds_completed_at timestamptz
);
create index on orders (restaurant_id, is_test, placed_at);
-- When an order is wanted. Every tablet that prints asks for the latest after each change of any.
create index on orders (restaurant_id, is_test, (coalesce(scheduled_for, placed_at)));
create index on orders (restaurant_id, daily_order_number, (coalesce(scheduled_for, placed_at)));
create index on orders (register_day_id);
create index on orders (pos_tab_id);
create index on orders (table_session_id);
create index on orders (customer_id);
call private.secure_table('orders');
call private.stamp_times('orders', 'placed_at');
call private.publish_changes('orders');

create function private.is_called_off(p_status text) returns boolean
language sql immutable as $$
  select p_status in ('declined', 'cancelled', 'voided')
$$;

create function private.is_unpaid(p_order orders) returns boolean
language sql immutable as $$
  select p_order.payment_status = 'not_paid' and not private.is_called_off(p_order.status)
$$;

create table order_items (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  order_id uuid not null references orders on delete cascade,
  -- The menu item, which may since have been deleted.
  source_item_id uuid,
  position integer not null default 0,
  title_snapshot text not null,
  quantity integer not null default 1 check (quantity > 0),
  unit_price_amount integer not null default 0,
  line_total_amount integer not null default 0,
  -- The kitchen display reads the line's total under this name.
  total_minor integer generated always as (line_total_amount) stored,
  configuration_snapshot jsonb not null default '{}',
  kds_status text not null default 'pending' check (kds_status in ('pending', 'working', 'ready'))
);
create index on order_items (order_id, position);
call private.secure_table('order_items');

-- An order has one at most: what its guest still owes at the counter, or has paid.
create table payment_transactions (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  order_id uuid not null references orders on delete cascade,
  -- The day, register and staff member that took the money, which need not be those that took the order.
  register_day_id uuid references pos_register_days,
  register_id uuid references pos_registers,
  staff_id uuid references staff,
  -- The one device that may ask again for a payment whose answer it never heard.
  device_id text,
  is_test boolean not null default false,

  -- What is given back is in `private.refunds`, and counted in `refunded_amount`.
  type text not null default 'payment' check (type = 'payment'),
  status text not null default 'succeeded' check (status in ('pending', 'succeeded')),
  provider text not null,
  payment_method text not null default '',
  provider_payment_id text,
  provider_charge_id text,
  card_brand text,
  card_last4 text,
  dispute_status text,

  currency text not null default 'GBP',
  amount integer not null check (amount >= 0),
  captured_amount integer not null default 0,
  refunded_amount integer not null default 0,
  tip_amount integer not null default 0,
  fee_amount integer not null default 0,
  cash_received_amount integer,
  change_given_amount integer,
  check (refunded_amount between 0 and captured_amount)
);
create index on payment_transactions (order_id);
create index on payment_transactions (register_day_id);
call private.secure_table('payment_transactions');
call private.stamp_times('payment_transactions');
call private.publish_changes('payment_transactions');
create index on payment_transactions (restaurant_id, is_test, created_at);
