create table restaurant_rooms (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  name text not null,
  revision integer not null default 1,
  shapes jsonb not null default '[]',
  -- The room's default view. The app refuses a room in which these are null.
  viewport_x double precision not null default 0,
  viewport_y double precision not null default 0,
  viewport_scale double precision not null default 1
);
create index on restaurant_rooms (restaurant_id);
call private.secure_table('restaurant_rooms');
call private.stamp_times('restaurant_rooms');
call private.publish_changes('restaurant_rooms');

-- Positions are centres, in a world of 4000 by 4000 units.
create table restaurant_tables (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  room_id uuid not null references restaurant_rooms on delete cascade,
  name text not null,
  label_letter text,
  label_number integer check (label_number between 0 and 99),
  seating_arrangement text,
  shape text not null default 'square' check (shape in ('rectangle', 'square', 'circle')),
  x integer not null default 2000 check (x between 0 and 4000),
  y integer not null default 2000 check (y between 0 and 4000),
  width integer not null default 120 check (width between 60 and 960),
  height integer not null default 120 check (height between 60 and 960),
  rotation integer not null default 0 check (rotation between 0 and 359),
  seats_top integer not null default 1 check (seats_top between 0 and 64),
  seats_right integer not null default 1 check (seats_right between 0 and 64),
  seats_bottom integer not null default 1 check (seats_bottom between 0 and 64),
  seats_left integer not null default 1 check (seats_left between 0 and 64),
  qr_ordering_enabled boolean not null default false,
  check (seats_top + seats_right + seats_bottom + seats_left > 0)
);
create index on restaurant_tables (restaurant_id);
create index on restaurant_tables (room_id);
call private.secure_table('restaurant_tables');
call private.stamp_times('restaurant_tables');
call private.publish_changes('restaurant_tables');

-- One party's stay at a table, or at several joined ones.
create table table_sessions (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  -- Past sessions outlive their table; a table with an open one cannot be deleted.
  table_id uuid references restaurant_tables on delete set null,
  joined_table_ids uuid[] not null default '{}',
  -- The booking that was seated. The reservations area adds its foreign key, the only one between the two.
  reservation_id uuid,
  -- The bookings of the parties that have joined it.
  joined_reservation_ids uuid[] not null default '{}',
  display_name text,
  guest_count integer not null default 1,
  checkout_note text,
  staff_requested_at timestamptz,
  started_at timestamptz not null,
  ended_at timestamptz,
  void_reason text check (void_reason in ('comp', 'dine_and_dash', 'other')),
  constraint open_session_has_table check (table_id is not null or ended_at is not null)
);
create index on table_sessions (restaurant_id, started_at);
create unique index one_open_session_per_table on table_sessions (table_id) where ended_at is null;
call private.secure_table('table_sessions');
call private.stamp_times('table_sessions', 'started_at');
call private.publish_changes('table_sessions');
