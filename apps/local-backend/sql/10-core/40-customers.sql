create table customers (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  full_name text,
  -- Empty for a guest known by name or e-mail alone.
  phone_e164 text not null default '',
  email text,
  customer_group text not null default 'regular' check (customer_group in ('regular', 'vip')),
  -- As given for the last delivery.
  address text not null default '',
  delivery_instructions text not null default '',
  delivery_fee_amount integer
);
create index on customers (restaurant_id);
create unique index one_customer_per_phone on customers (restaurant_id, phone_e164) where phone_e164 <> '';
call private.secure_table('customers');
call private.stamp_times('customers');
call private.publish_changes('customers');
