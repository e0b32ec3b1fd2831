-- What is on sale and where it is found: a catalogue holds menus, menus hold categories, categories hold items.
-- Every `position` orders rows lowest first; money is in minor units. Whose row it is, each table says in the
-- `restaurant_id` that it gets in `50-access.sql`.

create table catalogues (
  id uuid primary key default gen_random_uuid(),
  title text not null
);

create table menus (
  id uuid primary key default gen_random_uuid(),
  title text not null
);

create table catalogue_menus (
  id uuid primary key default gen_random_uuid(),
  catalogue_id uuid not null references catalogues on delete cascade,
  menu_id uuid not null references menus on delete cascade,
  is_active boolean not null default true,
  position integer not null default 0
);

-- When a menu is served, on the restaurant's clock. Day 1 is Monday.
create table menu_schedules (
  id uuid primary key default gen_random_uuid(),
  menu_id uuid not null references menus on delete cascade,
  day_of_week integer not null check (day_of_week between 1 and 7),
  start_time time not null,
  end_time time not null
);

create table categories (
  id uuid primary key default gen_random_uuid(),
  title text not null,
  image_url text -- the key of an icon in the app, not an address
);

create table catalogue_categories (
  catalogue_menu_id uuid not null references catalogue_menus on delete cascade,
  category_id uuid not null references categories on delete cascade,
  is_active boolean not null default true,
  position integer not null default 0,
  primary key (catalogue_menu_id, category_id)
);

-- A menu's categories from before catalogues; used while its catalogue menu has none.
create table legacy_menu_categories (
  menu_id uuid not null references menus on delete cascade,
  category_id uuid not null references categories on delete cascade,
  is_active boolean not null default true,
  position integer not null default 0,
  primary key (menu_id, category_id)
);

create table subcategories (
  id uuid primary key default gen_random_uuid(),
  title text not null
);

create table category_subcategories (
  category_id uuid not null references categories on delete cascade,
  subcategory_id uuid not null references subcategories on delete cascade,
  is_active boolean not null default true,
  position integer not null default 0,
  primary key (category_id, subcategory_id)
);

create table items (
  id uuid primary key default gen_random_uuid(),
  title text not null,
  status text not null default 'active' check (status in ('active', 'out_of_stock', 'disabled')),
  price_cents integer not null check (price_cents >= 0),
  has_variable_pricing boolean not null default false,
  tax_category text not null default 'standard' check (tax_category in ('standard', 'reduced', 'zero', 'exempt')),
  color_hex text check (color_hex ~ '^#[0-9A-Fa-f]{6}$'),
  pos_dark_bevel numeric check (pos_dark_bevel between 0 and 1),
  pos_light_bevel numeric check (pos_light_bevel between 0 and 1),
  prep_time_minutes integer,
  stock_quantity integer
);

create table category_items (
  category_id uuid not null references categories on delete cascade,
  item_id uuid not null references items on delete cascade,
  is_active boolean not null default true,
  position integer not null default 0,
  primary key (category_id, item_id)
);

create table subcategory_items (
  subcategory_id uuid not null references subcategories on delete cascade,
  item_id uuid not null references items on delete cascade,
  is_active boolean not null default true,
  position integer not null default 0,
  primary key (subcategory_id, item_id)
);
