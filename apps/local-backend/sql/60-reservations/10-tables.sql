-- A bookable service. An end earlier than the start lies on the next day.
create table reservation_experiences (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  name text not null,
  active boolean not null default true,
  type text not null default 'full-availability',
  -- Empty for every room.
  room_ids uuid[] not null default '{}',
  min_party_size integer not null default 1,
  max_party_size integer not null default 12,
  service_start time not null,
  service_end time not null,
  duration_minutes integer not null default 90,
  -- They count for the type "full-availability" alone.
  buffer_before integer not null default 0,
  buffer_after integer not null default 0,
  -- [{date, time}]: the only starts of the type "preloaded".
  preloaded_slots jsonb not null default '[]'
);
create index on reservation_experiences (restaurant_id);
call private.secure_table('reservation_experiences');
call private.stamp_times('reservation_experiences');
call private.revise_on_change('reservation_experiences', 'reservations');

-- Dates and times are those of the restaurant's wall clock.
create table restaurant_reservations (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  -- By this a tablet recognises the booking that it made.
  pos_request_id text,
  reference text not null default upper(left(gen_random_uuid()::text, 6)),
  source text not null default 'internal',
  status text not null default 'confirmed' check (
    status in (
      'pending', 'confirmed', 'seated', 'completed', 'cancelled', 'voided', 'no-show', 'waitlist', 'declined'
    )
  ),
  running_late boolean not null default false,

  customer_id uuid references customers on delete set null,
  guest_name text not null,
  guest_phone text not null default '',
  guest_email text not null default '',
  party_size integer not null check (party_size > 0),

  experience_id uuid references reservation_experiences on delete set null,
  date date not null,
  time time not null,
  duration_minutes integer not null default 90 check (duration_minutes > 0),
  buffer_before integer not null default 0,
  buffer_after integer not null default 0,
  -- The shortened stay, when the table is free for less than the usual one.
  short_seating integer,

  room_id uuid references restaurant_rooms on delete set null,
  table_id uuid references restaurant_tables on delete set null,
  -- Copies, because realtime carries a row without its relations.
  room_name text not null default '',
  table_name text not null default '',
  capacity_override boolean not null default false,
  pos_tab_id uuid references tabs on delete set null,

  seating text not null default '',
  occasion text not null default '',
  occasion_type text not null default '',
  allergies text not null default '',
  notes text not null default '',
  unique (restaurant_id, pos_request_id)
);
create index on restaurant_reservations (restaurant_id, date, time);
create index on restaurant_reservations (table_id, date);
create index on restaurant_reservations (customer_id);
call private.secure_table('restaurant_reservations');
call private.stamp_times('restaurant_reservations');
call private.publish_changes('restaurant_reservations');

alter table table_sessions
  add foreign key (reservation_id) references restaurant_reservations on delete set null;
create index on table_sessions (reservation_id);

-- Whoever moves a booking, its names follow; a table also decides the room.
create function private.name_booking_place() returns trigger
language plpgsql as $$
begin
  new.room_id := coalesce((select room_id from restaurant_tables where id = new.table_id), new.room_id);
  new.table_name := coalesce((select name from restaurant_tables where id = new.table_id), '');
  new.room_name := coalesce((select name from restaurant_rooms where id = new.room_id), '');
  return new;
end $$;

create trigger name_place before insert or update on restaurant_reservations
  for each row execute function private.name_booking_place();

-- Touching a booking renames it. Past ones keep the names that their guests knew.
create function private.rename_booked_place() returns trigger
language plpgsql as $$
begin
  update restaurant_reservations set room_id = room_id
  where restaurant_id = new.restaurant_id
    and new.id in (table_id, room_id)
    and date >= private.today(new.restaurant_id) - 1;
  return null;
end $$;

create trigger rename_bookings after update on restaurant_tables
  for each row when (old.name <> new.name or old.room_id <> new.room_id)
  execute function private.rename_booked_place();
create trigger rename_bookings after update on restaurant_rooms
  for each row when (old.name <> new.name) execute function private.rename_booked_place();
