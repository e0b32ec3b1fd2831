-- A partner resells Korvel and supports the locations that it signed up.
create table private.partners (
  id uuid primary key default gen_random_uuid(),
  name text not null,
  logo_path text
);

create table private.organizations (
  id uuid primary key default gen_random_uuid(),
  name text not null
);

-- One location. Amounts, here and in every table, are whole minor units; rates are percentages.
create table restaurants (
  id uuid primary key default gen_random_uuid(),
  organization_id uuid not null references private.organizations,
  partner_id uuid references private.partners,
  name text not null,
  friendly_id text not null default '',
  address text not null default '',
  country_code text not null default 'GB',
  latitude double precision,
  longitude double precision,

  currency text not null default 'GBP',
  locale text not null default 'en-GB',
  timezone text not null default 'Europe/London',
  time_format text not null default '24h' check (time_format in ('12h', '24h')),
  -- [{day_of_week (Monday is 1), start_time, end_time}]
  operating_hours jsonb not null default '[]',

  tax_name text not null default 'Value Added Tax',
  tax_abbreviation text not null default 'VAT',
  standard_tax_rate numeric not null default 20,
  reduced_tax_rate numeric not null default 5,
  tax_inclusive_pricing boolean not null default true,
  service_charge_type text not null default 'percentage' check (service_charge_type in ('percentage', 'amount')),
  service_charge_rate numeric not null default 0,
  service_charge_amount integer not null default 0,

  team_enabled boolean not null default false,
  reservations_enabled boolean not null default true
);
call private.secure_table('restaurants', 'id');

create table restaurant_storefronts (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null unique references restaurants on delete cascade,
  -- In the public bucket "website-assets".
  logo_path text
);
call private.secure_table('restaurant_storefronts');

create table private.accounts (
  id uuid primary key references auth.users on delete cascade,
  role text not null default 'owner' check (role in ('owner', 'reseller', 'superadmin')),
  full_name text not null default '',
  -- An owner with a number gets sign-in codes by text message.
  phone_e164 text,
  partner_id uuid references private.partners,
  -- Only delegates have a password.
  password_hash text,
  -- Marks an account for app reviewers, which signs in without a code.
  review_restaurant_id uuid references restaurants on delete cascade,
  check ((role = 'reseller') = (partner_id is not null))
);

-- An owner's locations. A reseller has its partner's, and a superadmin all.
create table private.memberships (
  account_id uuid not null references private.accounts on delete cascade,
  restaurant_id uuid not null references restaurants on delete cascade,
  primary key (account_id, restaurant_id)
);

-- A restaurant without a row keeps real time.
create table private.clocks (
  restaurant_id uuid primary key references restaurants on delete cascade,
  ahead_by interval not null
);
