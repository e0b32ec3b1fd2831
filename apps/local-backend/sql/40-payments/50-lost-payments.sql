-- Bills for which a till may have taken money without getting the payment recorded, while its staff are told so there.
create table private.lost_payments (
  restaurant_id uuid not null references restaurants on delete cascade,
  device_id text not null,
  -- A tab, the session of a table that was to be paid as a whole, or an order that was placed online.
  bill_id uuid not null,
  -- The tickets that it was for. They may move to another table since, or theirs be joined to it.
  tab_ids uuid[] not null,
  primary key (restaurant_id, device_id, bill_id)
);

-- All that the calling till has, in place of what it had.
create function share_pos_lost_payments(p_restaurant_id uuid, p_bill_ids uuid[]) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  delete from private.lost_payments
  where restaurant_id = p_restaurant_id and device_id = private.device_id() and bill_id <> all (p_bill_ids);
  insert into private.lost_payments
  select p_restaurant_id, private.device_id(), bill_id, array(
    select id from tabs where restaurant_id = p_restaurant_id and bill_id in (id, table_session_id)
  )
  from unnest(p_bill_ids) bill_id
  on conflict do nothing;
end $$;

-- Whether another till has such a payment of this bill, of its table, or of one of its tickets that are still to pay.
create function has_pos_lost_payment(p_bill_id uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (
    select from private.lost_payments payment
    where payment.restaurant_id = any (private.restaurants_of(auth.uid()))
      and device_id is distinct from private.device_id()
      and (
        bill_id in (p_bill_id, (select table_session_id from tabs where id = p_bill_id))
        or exists (
          select from tabs ticket
          where ticket.id = any (payment.tab_ids)
            and p_bill_id in (ticket.id, ticket.table_session_id)
            and not exists (select from orders where pos_tab_id = ticket.id and payment_status <> 'not_paid')
        )
      )
  )
$$;
