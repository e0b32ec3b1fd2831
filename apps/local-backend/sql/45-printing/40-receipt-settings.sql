-- Receipt styles, the logo and each device's printer backup. A deleted setting keeps its row with a null value, so
-- that a device that was offline cannot bring it back. Keys and stamps sort by their bytes, as they do on a device.
create table pos_receipt_settings (
  restaurant_id uuid not null references restaurants on delete cascade,
  scope text not null check (scope = 'shared' or scope like 'device:_%'),
  key text collate "C" not null,
  value jsonb,
  stamp text collate "C" not null check (stamp ~ '^[0-9T:.Z-]+:[0-9a-f]{32}$'),
  -- For a device's printers: when it last asked for their tickets, to the hour.
  seen_at timestamptz not null,
  primary key (restaurant_id, scope, key)
);
call private.secure_table('pos_receipt_settings');

-- Keeps, of each setting, the entry with the greater stamp, and answers those settings as they stand afterwards.
create function sync_pos_receipt_settings(p_restaurant_id uuid, p_entries jsonb) returns jsonb
language plpgsql security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);

  -- In key order, so that two devices pushing the same settings lock them in the same order.
  insert into pos_receipt_settings as held (restaurant_id, scope, key, value, stamp, seen_at)
  select distinct on (scope, key) p_restaurant_id, scope, key, value, stamp, private.now(p_restaurant_id)
  from jsonb_to_recordset(p_entries) as entry (scope text, key text, value jsonb, stamp text)
  order by scope, key, stamp collate "C" desc
  on conflict (restaurant_id, scope, key) do update set value = excluded.value, stamp = excluded.stamp
  where excluded.stamp > held.stamp;

  return (
    select coalesce(jsonb_agg(to_jsonb(held) - '{restaurant_id,seen_at}'::text[]), '[]')
    from pos_receipt_settings held
    where restaurant_id = p_restaurant_id
      and (scope, key) in (select scope, key from jsonb_to_recordset(p_entries) as entry (scope text, key text))
  );
end $$;
