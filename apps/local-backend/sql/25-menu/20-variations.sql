-- Sizes and the like. A group's variations are shared by every item that offers it, unless an item has its own.

create table variation_groups (
  id uuid primary key default gen_random_uuid(),
  title text not null
);

create table variations (
  id uuid primary key default gen_random_uuid(),
  variation_group_id uuid not null references variation_groups on delete cascade,
  title text not null,
  price_adjustment_cents integer not null default 0, -- added to the item's price
  position integer not null default 0
);

create table item_variation_groups (
  item_id uuid not null references items on delete cascade,
  variation_group_id uuid not null references variation_groups on delete cascade,
  position integer not null default 0,
  primary key (item_id, variation_group_id)
);

-- An item's own variations, which replace the group's shared ones. The price is the whole price.
create table item_variations (
  id uuid primary key default gen_random_uuid(),
  item_id uuid not null references items on delete cascade,
  variation_group_id uuid not null references variation_groups on delete cascade,
  source_variation_id uuid references variations on delete set null,
  title text not null,
  price_cents integer not null check (price_cents >= 0),
  position integer not null default 0
);

-- An item's whole price for a shared variation, in place of the adjustment.
create table item_variation_prices (
  item_id uuid not null references items on delete cascade,
  variation_id uuid not null references variations on delete cascade,
  price_cents integer not null check (price_cents >= 0),
  primary key (item_id, variation_id)
);
