create table restaurant_print_settings (
  restaurant_id uuid primary key references restaurants on delete cascade,
  -- The logo chosen in the dashboard, as a data URL.
  receipt_logo text
);
call private.secure_table('restaurant_print_settings');

-- The path, in the public bucket "partner-assets", of the artwork at the foot of customer copies.
create function get_pos_reseller_logo(p_restaurant_id uuid) returns text
language plpgsql stable security definer set search_path = public as $$
begin
  perform private.assert_access(p_restaurant_id);
  return (
    select partner.logo_path
    from restaurants join private.partners partner on partner.id = restaurants.partner_id
    where restaurants.id = p_restaurant_id
  );
end $$;
