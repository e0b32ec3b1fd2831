-- What went wrong with prints, as the devices report it.
create table private.print_errors (
  restaurant_id uuid not null references restaurants on delete cascade,
  event_id text not null,
  device_id text not null,
  app_version text not null,
  event jsonb not null,
  received_at timestamptz not null,
  primary key (restaurant_id, event_id)
);

-- A batch whose answer was lost comes again, and adds nothing.
create function private.record_print_errors(
  p_restaurant_id uuid, p_device_id text, p_version text, p_events jsonb
) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  insert into private.print_errors (restaurant_id, event_id, device_id, app_version, event, received_at)
  select p_restaurant_id, event ->> 'event_id', p_device_id, p_version, event - 'event_id', private.now(p_restaurant_id)
  from jsonb_array_elements(p_events) as event
  on conflict do nothing;
end $$;
