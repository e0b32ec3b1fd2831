create function get_pos_tab_draft(p_tab_id uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  v_tab tabs;
begin
  select * into v_tab from tabs where id = p_tab_id and restaurant_id = any (private.restaurants_of(auth.uid()));
  if not found then
    raise exception 'Tab not found or access denied';
  end if;
  return private.tab_draft(v_tab);
end $$;

create function private.assert_valid_lines(p_items jsonb, p_subtotal_amount integer) returns void
language plpgsql as $$
declare
  v_lines record;
begin
  select
    coalesce(bool_and(coalesce(title <> '' and quantity > 0 and "unitPriceMinor" >= 0 and "totalMinor" >= 0, false)), true)
      as are_whole,
    coalesce(sum("totalMinor"), 0) as subtotal
  into v_lines
  from jsonb_to_recordset(p_items) as line(title text, quantity integer, "unitPriceMinor" integer, "totalMinor" integer);

  if not v_lines.are_whole or v_lines.subtotal <> p_subtotal_amount then
    raise exception 'The lines of this order do not add up.';
  end if;
end $$;

-- The app prices the order; what is saved here is what will be charged.
create function save_pos_tab_draft(
  p_tab_id uuid,
  p_staff_id uuid,
  p_kind text,
  p_note text,
  p_items jsonb,
  p_discount jsonb,
  p_discount_amount integer,
  p_service_charge_removed boolean,
  p_delivery_fee_removed boolean,
  p_subtotal_amount integer,
  p_service_charge_amount integer,
  p_tax_amount integer,
  p_total_amount integer
) returns void
language plpgsql security definer set search_path = public as $$
declare
  v_tab tabs := private.lock_tab(p_tab_id);
  v_lines_changed boolean := p_items is distinct from private.tab_lines(p_tab_id);
begin
  perform private.assert_staff(v_tab.restaurant_id, p_staff_id);
  perform private.assert_tab_editable(v_tab);
  -- Merely opening an order saves it, which should not look like a change to anyone who watches it.
  if not v_lines_changed
    and (v_tab.kind, v_tab.note, v_tab.discount, v_tab.service_charge_removed, v_tab.delivery_fee_removed)
      is not distinct from (p_kind, p_note, p_discount, p_service_charge_removed, p_delivery_fee_removed)
    and (v_tab.discount_amount, v_tab.service_charge_amount, v_tab.tax_amount, v_tab.total_amount)
      = (p_discount_amount, p_service_charge_amount, p_tax_amount, p_total_amount)
  then
    return;
  end if;
  perform private.assert_not_scheduled(v_tab);
  perform private.assert_valid_lines(p_items, p_subtotal_amount);
  if least(p_discount_amount, p_service_charge_amount, p_tax_amount, p_total_amount) < 0 then
    raise exception 'The amounts of an order cannot be negative.';
  end if;

  if v_lines_changed then
    delete from tab_items where tab_id = p_tab_id;
    insert into tab_items (restaurant_id, tab_id, position, configuration)
    select v_tab.restaurant_id, p_tab_id, ordinality - 1, value from jsonb_array_elements(p_items) with ordinality;
  end if;
  update tabs
  set kind = p_kind,
      note = p_note,
      discount = p_discount,
      service_charge_removed = p_service_charge_removed,
      delivery_fee_removed = p_delivery_fee_removed,
      subtotal_amount = p_subtotal_amount,
      discount_amount = p_discount_amount,
      service_charge_amount = p_service_charge_amount,
      tax_amount = p_tax_amount,
      total_amount = p_total_amount
  where id = p_tab_id;
end $$;
