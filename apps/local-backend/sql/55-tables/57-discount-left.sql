-- A table's discount is given to its tickets in shares. Where a ticket's lines no longer cover its own, since some were
-- rung up by mistake, say, the other tickets get what is left of an amount. The ticket's next lines bring it back, unless
-- those have been paid meanwhile. A share of a percentage, of a price for the whole or of a free meal was for those lines
-- alone.

create function private.note_discount_left() returns trigger
language plpgsql as $$
begin
  update table_sessions
  set discount_left = discount_left
    + case when old.discount @> '{"isOfTable": true}' then old.discount_amount else 0 end
    - case new.status when 'voided' then 0 else new.discount_amount end
  where id = new.table_session_id
    and discount_left is not null
    -- It is given up with the only ticket. Staff who give it to the next one mean it once.
    and (new.status <> 'voided' or cardinality(private.bill_tabs(id)) > 0);
  return null;
end $$;

create trigger note_discount_left after update on tabs for each row when (
  new.table_session_id = old.table_session_id
  and new.discount @> '{"isOfTable": true}'
  and (new.status = 'voided' and old.status = 'open' or new.discount_amount <> old.discount_amount)
)
execute function private.note_discount_left();

-- Neither a till nor a guest's phone may be showing a ticket whose total changes. But a till can save a share that it
-- remembers, and that nobody can give back by now: it reads what is stored before it takes a payment.
create function private.place_discount_left(p_session_id uuid) returns void
language plpgsql as $$
declare
  v_left integer := (select discount_left from table_sessions where id = p_session_id);
  v_tab tabs;
  v_share integer;
begin
  for v_tab in
    select tab.* from unnest(private.bill_tabs(p_session_id)) tab
    where v_left <> 0
      and (discount_amount = 0 or discount @> '{"isOfTable": true}')
      and (not private.is_ticket_held(tab) or v_left < 0 and private.lease_holder(tab) = private.device_id())
      and not exists (select from private.payment_links where tab_id = tab.id)
    order by private.is_ticket_held(tab), session_ticket_number
  loop
    v_share := least(greatest(v_tab.discount_amount + v_left, 0), v_tab.subtotal_amount);
    v_left := v_left + v_tab.discount_amount - v_share;
    perform private.set_discount_share(v_tab.id, v_share), private.reprice_tab(v_tab.id)
    where v_share <> v_tab.discount_amount;
  end loop;
  update table_sessions set discount_left = v_left where id = p_session_id and discount_left <> v_left;
end $$;
