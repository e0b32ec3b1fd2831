create domain fulfillment_type as text
  check (value in ('dine_in', 'quick_tab', 'to_go', 'pickup', 'delivery'));

-- An order while it is being taken: a counter order, or one ticket of a table session.
create table tabs (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  register_id uuid references pos_registers,
  register_day_id uuid references pos_register_days,
  table_session_id uuid references table_sessions,
  customer_id uuid references customers on delete set null,

  tab_number integer not null,
  session_ticket_number integer,
  -- A table ticket carries its table's name.
  display_name text,
  guest_count integer not null default 1,
  ticket_count integer not null default 0,
  status text not null default 'open' check (status in ('open', 'closed', 'voided')),
  kind text not null default 'quick' check (kind in ('standard', 'quick')),
  fulfillment_type fulfillment_type not null default 'to_go',
  delivery_details jsonb,
  -- Kept through a change of order type, so that changing back finds the customer again.
  saved_fulfillment_details jsonb,

  note text not null default '',
  discount jsonb,
  service_charge_removed boolean not null default false,
  delivery_fee_removed boolean not null default false,
  currency text not null default 'GBP',
  subtotal_amount integer not null default 0,
  discount_amount integer not null default 0,
  service_charge_amount integer not null default 0,
  tax_amount integer not null default 0,
  total_amount integer not null default 0,

  fire_scheduled_at timestamptz,
  fire_course text check (fire_course in ('Starters', 'Mains', 'Desserts', 'Drinks', 'Round')),
  -- It was taken back from the kitchen, which may still have its ticket on paper.
  may_have_ticket boolean not null default false,

  opened_at timestamptz not null,
  opened_by_staff_id uuid references staff,
  opened_by_staff_name text not null default '',
  -- When, by whom and where it was fired, paid or voided.
  closed_at timestamptz,
  closed_by_staff_id uuid references staff,
  closed_on_device_id text,
  void_reason text
);
create index on tabs (restaurant_id, status, opened_at);
create index on tabs (register_day_id, tab_number);
create index on tabs (table_session_id);
create index on tabs (customer_id);
call private.secure_table('tabs');
call private.stamp_times('tabs', 'opened_at');
call private.publish_changes('tabs');

-- Receipts look up who closed a tab under this name.
create view pos_tabs with (security_invoker) as
  select id, restaurant_id, status, closed_at, closed_by_staff_id from tabs;
grant select on pos_tabs to authenticated;

create table tab_items (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  tab_id uuid not null references tabs on delete cascade,
  position integer not null,
  -- The whole configured line, as the app saved it.
  configuration jsonb not null
);
create index on tab_items (tab_id, position);
call private.secure_table('tab_items');
