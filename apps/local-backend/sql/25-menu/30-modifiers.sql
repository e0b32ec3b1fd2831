-- What can be added to an item, and under which rules.

create table modifier_groups (
  id uuid primary key default gen_random_uuid(),
  title text not null,
  description text,
  is_required boolean not null default false,
  is_included boolean not null default false, -- every option comes with the item
  min_selections integer not null default 0,
  max_selections integer, -- null for no maximum
  allow_multiple_per_modifier boolean,
  include_keywords_in_prep boolean, -- false keeps the group's title off kitchen tickets
  collapse_modifiers boolean,
  disable_variations boolean
);

create table modifiers (
  id uuid primary key default gen_random_uuid(),
  title text not null,
  price_cents integer not null default 0,
  status text not null default 'active' check (status in ('active', 'out_of_stock', 'disabled')),
  tracks_inventory boolean not null default false,
  stock_quantity integer,
  source_item_id uuid references items on delete set null -- the item it stands for, as in a meal
);

create table modifier_group_modifiers (
  id uuid primary key default gen_random_uuid(),
  modifier_group_id uuid not null references modifier_groups on delete cascade,
  modifier_id uuid not null references modifiers on delete cascade,
  is_bundle_included boolean not null default false,
  is_free boolean not null default false,
  position integer not null default 0
);

create table item_modifier_groups (
  item_id uuid not null references items on delete cascade,
  modifier_group_id uuid not null references modifier_groups on delete cascade,
  position integer not null default 0,
  primary key (item_id, modifier_group_id)
);

-- A modifier's price under a shared variation.
create table modifier_variation_prices (
  modifier_id uuid not null references modifiers on delete cascade,
  variation_id uuid not null references variations on delete cascade,
  price_cents integer not null,
  primary key (modifier_id, variation_id)
);

-- A modifier's price under one of an item's own variations.
create table item_variation_modifier_prices (
  item_variation_id uuid not null references item_variations on delete cascade,
  modifier_id uuid not null references modifiers on delete cascade,
  price_cents integer not null,
  primary key (item_variation_id, modifier_id)
);
