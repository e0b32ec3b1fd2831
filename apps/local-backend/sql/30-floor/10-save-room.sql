-- The tables of a room as the app sends it, in the shape of their rows.
create function private.sent_tables(p_room jsonb) returns setof restaurant_tables
language sql stable set search_path = public as $$
  select * from jsonb_populate_recordset(null::restaurant_tables, p_room -> 'tables');
$$;

create function private.check_floor_room(p_restaurant_id uuid, p_room jsonb) returns void
language plpgsql set search_path = public as $$
declare
  v_room_id uuid := p_room ->> 'id';
  v_shapes jsonb := coalesce(p_room -> 'shapes', '[]');
begin
  if v_room_id is null
    or coalesce(length(btrim(p_room ->> 'name')), 0) not between 1 and 80
    or jsonb_typeof(p_room -> 'tables') is distinct from 'array'
    or jsonb_typeof(v_shapes) <> 'array'
  then
    raise exception 'The room is incomplete.';
  end if;
  if jsonb_array_length(p_room -> 'tables') > 200 or jsonb_array_length(v_shapes) > 200 then
    raise exception 'A room can contain up to 200 tables and 200 shapes.';
  end if;
  -- Checked on the room as a whole rather than by an index, so that two tables may swap names.
  if (select count(distinct lower(btrim(name))) <> count(*) from private.sent_tables(p_room)) then
    raise exception 'Table names must be unique within a room.';
  end if;
  if exists (select from restaurant_rooms where id = v_room_id and restaurant_id <> p_restaurant_id) then
    raise exception 'This room belongs to another location.';
  end if;
  if exists (
    select from private.sent_tables(p_room) sent join restaurant_tables kept using (id)
    where kept.room_id <> v_room_id
  ) then
    raise exception 'A table of this layout belongs to another room.';
  end if;
end;
$$;

-- Tables are matched by id, so their sessions, bookings and QR settings outlive a save.
create function private.write_room_tables(p_restaurant_id uuid, p_room jsonb) returns void
language plpgsql set search_path = public as $$
declare
  v_room_id uuid := p_room ->> 'id';
  v_removed uuid[];
  v_occupied text;
begin
  select array_agg(id) into v_removed
  from (
    select id from restaurant_tables
    where room_id = v_room_id and id not in (select id from private.sent_tables(p_room))
    for update
  ) removed;

  select min(t.name) into v_occupied
  from restaurant_tables t
  join table_sessions s on s.table_id = t.id or t.id = any (s.joined_table_ids)
  where t.id = any (v_removed) and s.restaurant_id = p_restaurant_id and s.ended_at is null;
  if v_occupied is not null then
    raise exception 'Table % has guests. Close or move them before deleting it.', v_occupied;
  end if;
  delete from restaurant_tables where id = any (v_removed);

  insert into restaurant_tables (
    id, restaurant_id, room_id, name, label_letter, label_number, seating_arrangement, shape,
    x, y, width, height, rotation, seats_top, seats_right, seats_bottom, seats_left
  )
  select
    id, p_restaurant_id, v_room_id, btrim(name), label_letter, label_number, seating_arrangement, shape,
    x, y, width, height, rotation, seats_top, seats_right, seats_bottom, seats_left
  from private.sent_tables(p_room)
  on conflict (id) do update set
    name = excluded.name,
    label_letter = excluded.label_letter,
    label_number = excluded.label_number,
    seating_arrangement = excluded.seating_arrangement,
    shape = excluded.shape,
    x = excluded.x,
    y = excluded.y,
    width = excluded.width,
    height = excluded.height,
    rotation = excluded.rotation,
    seats_top = excluded.seats_top,
    seats_right = excluded.seats_right,
    seats_bottom = excluded.seats_bottom,
    seats_left = excluded.seats_left;
end;
$$;

-- Writes a room whole and answers its new revision. Two saves of one room wait for each other on its row.
create function private.write_floor_room(p_restaurant_id uuid, p_room jsonb, p_overwrite boolean) returns integer
language plpgsql set search_path = public as $$
declare
  v_based_on integer := coalesce((p_room ->> 'revision')::integer, 0);
  v_revision integer;
begin
  -- Nobody sits down at a table, or joins it to theirs, while it is being deleted.
  perform private.take_turn(p_restaurant_id);
  perform private.check_floor_room(p_restaurant_id, p_room);

  -- A room that was removed meanwhile comes back under a revision that no device has seen.
  insert into restaurant_rooms as room (
    id, restaurant_id, name, revision, shapes, viewport_x, viewport_y, viewport_scale
  )
  values (
    (p_room ->> 'id')::uuid,
    p_restaurant_id,
    btrim(p_room ->> 'name'),
    v_based_on + 1,
    coalesce(p_room -> 'shapes', '[]'),
    coalesce((p_room ->> 'viewport_x')::float8, 0),
    coalesce((p_room ->> 'viewport_y')::float8, 0),
    coalesce((p_room ->> 'viewport_scale')::float8, 1)
  )
  on conflict (id) do update set
    name = excluded.name,
    revision = room.revision + 1,
    shapes = excluded.shapes,
    viewport_x = excluded.viewport_x,
    viewport_y = excluded.viewport_y,
    viewport_scale = excluded.viewport_scale
  where room.restaurant_id = p_restaurant_id and (p_overwrite or room.revision = v_based_on)
  returning revision into v_revision;
  if v_revision is null then
    raise exception 'This room was changed on another device. Reload it before saving.' using errcode = 'PT409';
  end if;

  perform private.write_room_tables(p_restaurant_id, p_room);
  return v_revision;
end;
$$;

-- Creates a room, or saves one that nobody has changed since the revision it carries.
create function save_restaurant_floor_room(p_restaurant_id uuid, p_room jsonb) returns integer
language plpgsql security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  return private.write_floor_room(p_restaurant_id, p_room, p_overwrite => false);
end;
$$;

-- The layout editor's save: the last one wins.
create function overwrite_pos_floor_room(p_restaurant_id uuid, p_room jsonb) returns integer
language plpgsql security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  return private.write_floor_room(p_restaurant_id, p_room, p_overwrite => true);
end;
$$;
