-- A session's life: finding it, keeping its tickets in step with it, and ending it.

-- Who sits where changes one request at a time, here and in reservations, so that no table is given away twice.
create function private.lock_floor(p_restaurant_id uuid) returns void
language plpgsql as $$
begin
  perform private.assert_access(p_restaurant_id);
  perform private.take_turn(p_restaurant_id);
end $$;

-- The app knows this refusal by its words.
create function private.open_session(p_restaurant_id uuid, p_session_id uuid) returns table_sessions
language plpgsql stable as $$
declare
  v_session table_sessions;
begin
  select * into v_session from table_sessions
  where id = p_session_id and restaurant_id = p_restaurant_id and ended_at is null;
  if not found then
    raise exception 'This table session is no longer active.';
  end if;
  return v_session;
end $$;

-- An open session that nobody else can change, nor any of its tabs.
create function private.lock_session(p_restaurant_id uuid, p_session_id uuid) returns table_sessions
language plpgsql as $$
begin
  perform private.lock_floor(p_restaurant_id);
  return private.open_session(p_restaurant_id, p_session_id);
end $$;

create function private.has_session_ended(p_restaurant_id uuid, p_session_id uuid) returns boolean
language sql stable as $$
  select exists (
    select from table_sessions where id = p_session_id and restaurant_id = p_restaurant_id and ended_at is not null
  )
$$;

-- All null while the table is free.
create function private.session_at(p_restaurant_id uuid, p_table_id uuid) returns table_sessions
language sql stable as $$
  select * from table_sessions
  where restaurant_id = p_restaurant_id
    and ended_at is null
    and (table_id = p_table_id or p_table_id = any (joined_table_ids))
$$;

-- With its room where another one has a table of that name, or their tickets and bills would look the same. A table by
-- itself that nothing can be taken for goes by its own name.
create function private.name_session() returns trigger
language plpgsql as $$
declare
  v_room text := (
    select room.name from restaurant_tables seated join restaurant_rooms room on room.id = room_id
    where seated.id = new.table_id and exists (
      select from restaurant_tables other
      where restaurant_id = seated.restaurant_id and room_id <> seated.room_id and lower(other.name) = lower(seated.name)
    )
  );
begin
  new.display_name := case
    when v_room is not null or new.joined_table_ids <> '{}'
    then concat_ws(' ', private.joined_name(new.table_id || new.joined_table_ids), v_room)
  end;
  return new;
end $$;

create trigger name_session before insert or update of table_id, joined_table_ids on table_sessions
  for each row execute function private.name_session();

create function private.session_name(p_session table_sessions) returns text
language sql stable as $$
  select coalesce(p_session.display_name, (select name from restaurant_tables where id = p_session.table_id))
$$;

create function private.has_unpaid_tickets(p_session_id uuid) returns boolean
language sql stable as $$
  select exists (select from orders where table_session_id = p_session_id and private.is_unpaid(orders))
    or exists (
      select from tabs join tab_items on tab_id = tabs.id where table_session_id = p_session_id and status = 'open'
    )
$$;

-- Frees the table. Tickets that were opened and left empty go with it.
create function private.end_session(p_session table_sessions) returns void
language plpgsql as $$
begin
  -- Once the session has ended, nobody could find its bill.
  if private.has_unpaid_tickets(p_session.id) then
    raise exception 'This table has unpaid tickets. Settle or void them first.';
  end if;
  update table_sessions set ended_at = private.now(restaurant_id) where id = p_session.id and ended_at is null;
  perform private.end_tab(id, 'voided', null) from tabs where table_session_id = p_session.id and status = 'open';
end $$;

-- The tills that have a ticket of the table on their order screen, and so hold its lease.
create function private.tills_with_ticket_open(p_session_id uuid) returns setof text
language sql stable as $$
  select private.lease_holder(tabs) from tabs
  where table_session_id = p_session_id and private.lease_holder(tabs) is not null
$$;

-- Gives a session's tickets its name, on the kitchen's cards too.
create function private.name_tickets(p_session table_sessions) returns void
language plpgsql as $$
declare
  v_name text := private.session_name(p_session);
begin
  update tabs set display_name = v_name where table_session_id = p_session.id and display_name is distinct from v_name;
  update orders
  set fulfillment_snapshot = fulfillment_snapshot || jsonb_build_object('ticket_title', private.ticket_title(tabs))
  from tabs
  where tabs.id = orders.pos_tab_id
    and tabs.table_session_id = p_session.id
    and fulfillment_snapshot ->> 'ticket_title' is distinct from private.ticket_title(tabs);
end $$;

create function private.carry_tickets() returns trigger
language plpgsql as $$
begin
  perform private.name_tickets(new);
  -- On fired ones too, which may be taken back.
  update tabs set guest_count = new.guest_count where table_session_id = new.id and guest_count <> new.guest_count;
  return null;
end $$;

create trigger carry_tickets after update of table_id, joined_table_ids, guest_count on table_sessions
  for each row when (new.ended_at is null) execute function private.carry_tickets();

-- Every draft knows how many tickets its table has, for the order screen's tickets button.
create function private.count_tickets() returns trigger
language plpgsql as $$
begin
  update tabs
  set ticket_count = counted.tickets
  from (
    select table_session_id, count(*) as tickets from tabs
    where table_session_id in (old.table_session_id, new.table_session_id) and status <> 'voided'
    group by table_session_id
  ) counted
  where tabs.table_session_id = counted.table_session_id and status = 'open' and ticket_count <> counted.tickets;
  return null;
end $$;

create trigger count_tickets after update of table_session_id, status on tabs
  for each row when (coalesce(old.table_session_id, new.table_session_id) is not null)
  execute function private.count_tickets();

-- What has been paid stays paid; everything else is written off.
create function void_pos_table_session(p_restaurant_id uuid, p_session_id uuid, p_staff_id uuid, p_reason text)
returns void
language plpgsql security definer set search_path = public as $$
declare
  v_session table_sessions;
begin
  perform private.lock_floor(p_restaurant_id);
  perform private.assert_staff(p_restaurant_id, p_staff_id);
  if p_reason is null or p_reason not in ('comp', 'dine_and_dash', 'other') then
    raise exception 'Choose a reason for voiding this tab.';
  end if;
  if exists (
    select from table_sessions where id = p_session_id and restaurant_id = p_restaurant_id and void_reason is not null
  ) then
    return;
  end if;
  v_session := private.open_session(p_restaurant_id, p_session_id);

  perform private.end_tab(id, 'voided', p_staff_id, p_reason) from tabs
  where table_session_id = p_session_id
    and (status = 'open' or exists (select from orders where pos_tab_id = tabs.id and private.is_unpaid(orders)));
  update orders set status = 'voided' where table_session_id = p_session_id and private.is_unpaid(orders);
  update table_sessions set void_reason = p_reason where id = p_session_id;
  perform private.end_session(v_session);
end $$;

create function clear_pos_qr_table(p_restaurant_id uuid, p_session_id uuid, p_staff_id uuid) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.lock_floor(p_restaurant_id);
  perform private.assert_staff(p_restaurant_id, p_staff_id);
  if not private.has_session_ended(p_restaurant_id, p_session_id) then
    perform private.end_session(private.open_session(p_restaurant_id, p_session_id));
  end if;
end $$;

-- Answers one call only: guests who have called again since are still waiting.
create function complete_table_staff_request(p_restaurant_id uuid, p_session uuid, p_requested_at timestamptz)
returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  update table_sessions set staff_requested_at = null
  where id = p_session and restaurant_id = p_restaurant_id and staff_requested_at = p_requested_at;
end $$;
