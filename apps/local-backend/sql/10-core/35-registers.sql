-- One for each device that has opened the restaurant.
create table pos_registers (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  device_id text not null,
  register_number integer not null,
  name text not null,
  -- Without a PIN, whatever is done at the register is recorded as the owner's.
  pin_disabled boolean not null default false,
  unique (restaurant_id, device_id),
  unique (restaurant_id, register_number)
);
call private.secure_table('pos_registers');
call private.stamp_times('pos_registers');

-- A trading day, from the first unlock to the closeout. All of a restaurant's registers share it.
create table pos_register_days (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  status text not null default 'open' check (status in ('open', 'closed')),
  -- The count that is under way, and the one register that is making it or made the last. A cancelled count has none.
  control_sum_stage text check (control_sum_stage in ('opening', 'closing', 'closeout_summary')),
  cash_register_id uuid references pos_registers,
  opening_amount bigint check (opening_amount >= 0),
  closing_amount bigint check (closing_amount >= 0),
  opened_at timestamptz not null,
  opened_by_staff_id uuid references staff,
  opened_on_register_id uuid references pos_registers,
  closed_at timestamptz,
  closed_by_staff_id uuid references staff
);
create index on pos_register_days (restaurant_id, opened_at);
create unique index one_open_register_day on pos_register_days (restaurant_id) where status = 'open';
call private.secure_table('pos_register_days');
call private.stamp_times('pos_register_days', 'opened_at');

-- Null while the restaurant is closed.
create function private.open_register_day_id(p_restaurant_id uuid) returns uuid
language sql stable as $$
  select id from pos_register_days where restaurant_id = p_restaurant_id and status = 'open'
$$;

-- The same for whatever takes money. The close waits for it, so that the count and the report have it too.
create function private.hold_open_register_day(p_restaurant_id uuid) returns uuid
language sql as $$
  select id from pos_register_days where restaurant_id = p_restaurant_id and status = 'open' for share
$$;
