-- What a till has begun to take a payment for, and does not know to be paid: a tab, or an order that was placed online.
-- A table's payment names all of its tickets, which may since have moved to another.
create table private.begun_payments (
  restaurant_id uuid not null references restaurants on delete cascade,
  device_id text not null,
  ticket_id uuid not null,
  primary key (restaurant_id, device_id, ticket_id)
);

-- All that the calling till has, in place of what it had.
create function share_pos_begun_payments(p_restaurant_id uuid, p_ticket_ids uuid[]) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  delete from private.begun_payments
  where restaurant_id = p_restaurant_id and device_id = private.device_id() and ticket_id <> all (p_ticket_ids);
  insert into private.begun_payments
  select p_restaurant_id, private.device_id(), ticket_id from unnest(p_ticket_ids) ticket_id
  on conflict do nothing;
end $$;

-- Whether another till has such a payment of any of these.
create function has_pos_begun_payment(p_ticket_ids uuid[]) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (
    select from private.begun_payments
    where restaurant_id = any (private.restaurants_of(auth.uid()))
      and device_id is distinct from private.device_id()
      and ticket_id = any (p_ticket_ids)
  )
$$;
