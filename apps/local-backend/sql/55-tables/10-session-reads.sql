-- Guests who joined a table by its QR code, once for each tab that they have ordered on.
create table private.qr_table_guests (
  id uuid primary key default gen_random_uuid(),
  restaurant_id uuid not null references restaurants on delete cascade,
  session_id uuid not null references table_sessions on delete cascade,
  tab_id uuid references tabs on delete set null,
  guest_name text not null
);
create index on private.qr_table_guests (session_id);

create function get_pos_ticket_session(p_restaurant_id uuid, p_tab_id uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  return (
    select jsonb_build_object('id', table_sessions.id)
    from tabs join table_sessions on table_sessions.id = tabs.table_session_id
    where tabs.id = p_tab_id and tabs.restaurant_id = p_restaurant_id and ended_at is null
  );
end $$;

-- A table's label shows its most pressing state: something unsent, something cooking, or everything served.
create function get_pos_table_label_statuses(p_restaurant_id uuid) returns table (session_id uuid, state text)
language plpgsql stable security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  return query
    select
      session.id,
      case
        when exists (
          select from tabs join tab_items on tab_items.tab_id = tabs.id
          where tabs.table_session_id = session.id and tabs.status = 'open'
        ) then 'draft'
        when kitchen.is_cooking then 'in_progress'
        when kitchen.is_cooking is not null then 'fired'
        else 'occupied'
      end
    from table_sessions session
    cross join lateral (
      select bool_or(kds_completed_at is null) as is_cooking from orders
      where table_session_id = session.id and not private.is_called_off(status)
    ) kitchen
    where session.restaurant_id = p_restaurant_id and session.ended_at is null;
end $$;

create function get_pos_qr_table_guests(p_restaurant_id uuid)
returns table (session_id uuid, guests jsonb, payment_status text, tab_ids uuid[])
language plpgsql stable security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  return query
    select
      session.id,
      jsonb_agg(distinct jsonb_build_object('guest_name', guest.guest_name)),
      (
        select case
          when bool_and(is_paid) then 'Paid'
          when bool_or(is_paid) then 'Part paid'
          when count(*) > 0 then 'Unpaid'
        end
        from (
          select orders.payment_status <> 'not_paid' from orders
          where table_session_id = session.id and not private.is_called_off(status)
          union all
          -- What staff have rung up and not yet fired is owed too.
          select false from tabs join tab_items on tab_items.tab_id = tabs.id
          where tabs.table_session_id = session.id and tabs.status = 'open'
        ) as ticket(is_paid)
      ),
      array_remove(array_agg(guest.tab_id), null)
    from table_sessions session
    join private.qr_table_guests guest on guest.session_id = session.id
    where session.restaurant_id = p_restaurant_id and session.ended_at is null
    group by session.id;
end $$;

create function private.assert_guest_count(p_guest_count integer) returns void
language plpgsql immutable as $$
begin
  if not coalesce(p_guest_count between 1 and 100, false) then
    raise exception 'Choose between 1 and 100 guests.';
  end if;
end $$;

-- The number of guests is the table's, so its other tickets follow.
create function set_pos_ticket_guests(p_restaurant_id uuid, p_tab_id uuid, p_guest_count integer) returns void
language plpgsql security definer set search_path = public as $$
declare
  v_tab tabs := private.lock_tab(p_tab_id, p_restaurant_id);
begin
  perform private.assert_tab_editable(v_tab);
  perform private.assert_guest_count(p_guest_count);
  update table_sessions set guest_count = p_guest_count where id = v_tab.table_session_id;
  update tabs set guest_count = p_guest_count where id = p_tab_id;
end $$;
