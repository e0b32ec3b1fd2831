-- The order of a tab, locked. A draft is placed first, as it was last saved.
create function private.order_to_charge(p_tab tabs, p_staff_id uuid, p_is_test boolean) returns orders
language plpgsql as $$
declare
  v_order orders;
begin
  perform private.assert_staff(p_tab.restaurant_id, p_staff_id, true);
  if p_tab.status = 'closed' then
    v_order := private.order_of_tab(p_tab);
    if v_order.payment_status = 'not_paid' then
      perform private.assert_total_shown(v_order.customer_total_amount);
    end if;
    return v_order;
  end if;
  perform private.assert_tab_editable(p_tab);
  perform private.assert_total_shown(p_tab.total_amount);
  return private.place_order(p_tab, p_staff_id, p_is_test);
end $$;

create function private.pay_tab(
  p_tab_id uuid, p_staff_id uuid, p_is_test boolean, p_method text, p_cash_received bigint, p_tip bigint
) returns checkout_result
language plpgsql as $$
declare
  v_tab tabs := private.lock_tab(p_tab_id);
  v_order orders := private.order_to_charge(v_tab, p_staff_id, p_is_test);
  v_register_id uuid := coalesce(private.calling_register_id(v_tab.restaurant_id), v_tab.register_id);
begin
  perform private.take_counter_payment(v_order, p_method, p_staff_id, v_register_id, p_is_test, p_cash_received, p_tip);
  return private.checkout_result(v_order.id);
end $$;

create function complete_pos_cash_payment_with_mode(
  p_tab_id uuid, p_staff_id uuid, p_is_test boolean, p_cash_received_amount bigint, p_tip_amount bigint
) returns setof checkout_result
language sql security definer set search_path = public as $$
  select * from private.pay_tab(p_tab_id, p_staff_id, p_is_test, 'cash', p_cash_received_amount, p_tip_amount)
$$;

create function complete_pos_external_card_payment(p_tab_id uuid, p_staff_id uuid, p_is_test boolean)
returns setof checkout_result
language sql security definer set search_path = public as $$
  select * from private.pay_tab(p_tab_id, p_staff_id, p_is_test, 'card', null, 0)
$$;

create function submit_pos_pay_later(p_tab_id uuid, p_staff_id uuid, p_is_test boolean) returns setof checkout_result
language plpgsql security definer set search_path = public as $$
declare
  v_order orders := private.order_to_charge(private.lock_tab(p_tab_id), p_staff_id, p_is_test);
begin
  perform private.assert_payable(v_order);
  return next private.checkout_result(v_order.id);
end $$;
