-- A rising number tells the tablets that their copy of a topic is out of date.
create table pos_data_revisions (
  restaurant_id uuid not null references restaurants on delete cascade,
  topic text not null check (topic in ('menu', 'reservations', 'campaigns')),
  revision bigint not null default 1,
  primary key (restaurant_id, topic)
);
call private.secure_table('pos_data_revisions');
call private.publish_changes('pos_data_revisions');

create function private.bump_revision(p_restaurant_id uuid, p_topic text) returns bigint
language sql as $$
  insert into pos_data_revisions (restaurant_id, topic)
  -- No row while the restaurant itself is being deleted.
  select id, p_topic from restaurants where id = p_restaurant_id
  on conflict (restaurant_id, topic) do update set revision = pos_data_revisions.revision + 1
  returning revision
$$;

-- One step for each transaction, however many rows it changes.
create function private.revise_topic() returns trigger
language plpgsql as $$
declare
  v_restaurant_id uuid := coalesce(new.restaurant_id, old.restaurant_id);
  v_marker text := 'korvel.revised_' || tg_argv[0];
begin
  if current_setting(v_marker, true) is distinct from v_restaurant_id::text then
    perform set_config(v_marker, v_restaurant_id::text, true);
    perform private.bump_revision(v_restaurant_id, tg_argv[0]);
  end if;
  return null;
end $$;

create procedure private.revise_on_change(p_table regclass, p_topic text)
language plpgsql as $$
begin
  execute format(
    'create trigger %I after insert or update or delete on %s
       for each row execute function private.revise_topic(%L)',
    'revise_' || p_topic, p_table, p_topic
  );
end $$;
