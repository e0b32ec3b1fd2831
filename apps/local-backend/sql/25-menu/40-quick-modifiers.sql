-- "Quick modify" groups: keywords ("No", "Extra") that staff combine with modifiers ("onion").

create table tweak_groups (
  id uuid primary key default gen_random_uuid(),
  organization_id uuid,
  title text not null
);

create table tweaks (
  id uuid primary key default gen_random_uuid(),
  organization_id uuid,
  tweak_group_id uuid not null references tweak_groups on delete cascade,
  label text not null,
  placement text not null check (placement in ('prepend', 'standalone', 'append')),
  color_hex text,
  price_cents integer not null default 0,
  pricing_mode text not null default 'modifier_cost'
    check (pricing_mode in ('modifier_cost', 'additional_cost', 'eliminate_modifier_cost')),
  position integer not null default 0
);

create table tweak_group_modifiers (
  tweak_group_id uuid not null references tweak_groups on delete cascade,
  modifier_id uuid not null references modifiers on delete cascade,
  position integer not null default 0,
  primary key (tweak_group_id, modifier_id)
);

-- The modifier groups whose titles head the columns of a group's modifiers.
create table tweak_group_modifier_groups (
  tweak_group_id uuid not null references tweak_groups on delete cascade,
  modifier_group_id uuid not null references modifier_groups on delete cascade,
  position integer not null default 0,
  primary key (tweak_group_id, modifier_group_id)
);

create table item_tweak_groups (
  item_id uuid not null references items on delete cascade,
  tweak_group_id uuid not null references tweak_groups on delete cascade,
  position integer not null default 0,
  primary key (item_id, tweak_group_id)
);
