-- Offers set up in the back office. The till reads the terms and works out the discounts itself.
create table marketing_campaigns (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  status text not null default 'active' check (status in ('draft', 'active', 'paused', 'ended')),
  currency text not null default 'GBP',
  configuration jsonb not null check (jsonb_typeof(configuration) = 'object')
);
create index on marketing_campaigns (restaurant_id);
call private.stamp_times('marketing_campaigns');
call private.secure_table('marketing_campaigns');
call private.publish_changes('marketing_campaigns');
call private.revise_on_change('marketing_campaigns', 'campaigns');
