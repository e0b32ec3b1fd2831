-- One attempt to sign in with a code. An account's newest replaces those before it.
create table private.login_challenges (
  id uuid primary key default gen_random_uuid(),
  account_id uuid not null references private.accounts on delete cascade,
  code_hash text not null,
  wrong_tries integer not null default 0,
  sent_at timestamptz not null
);

create function private.hash_secret(p_secret text) returns text
language sql as $$
  select extensions.crypt(p_secret, extensions.gen_salt('bf', 4))
$$;

create function private.secret_matches(p_secret text, p_hash text) returns boolean
language sql stable as $$
  select coalesce(p_hash = extensions.crypt(p_secret, p_hash), false)
$$;

-- No location is chosen yet when a code is sent, so its life is counted on the clock of the owner's first.
create function private.account_now(p_account_id uuid) returns timestamptz
language sql stable as $$
  select private.now((private.restaurants_of(p_account_id))[1])
$$;

-- The account and its locations, as the app reads them.
create function private.admin_context(p_account_id uuid) returns jsonb
language plpgsql stable as $$
declare
  v_account private.accounts;
  v_restaurant_ids uuid[] := private.restaurants_of(p_account_id);
begin
  select * into strict v_account from private.accounts where id = p_account_id;
  return jsonb_strip_nulls(jsonb_build_object(
    'admin', jsonb_build_object(
      'id', v_account.id,
      'role', v_account.role,
      'review', case when v_account.review_restaurant_id is not null then
        jsonb_build_object('deviceName', 'Review tablet', 'restaurantId', v_account.review_restaurant_id)
      end
    ),
    'restaurants', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', r.id,
        'name', r.name,
        'friendlyId', r.friendly_id,
        'address', r.address,
        'countryCode', r.country_code,
        'organizationId', o.id,
        'organizationName', o.name,
        'partnerId', p.id,
        'partnerName', p.name
      ) order by r.name, r.id), '[]')
      from restaurants r
      join private.organizations o on o.id = r.organization_id
      left join private.partners p on p.id = r.partner_id
      where r.id = any (v_restaurant_ids)
    )
  ));
end $$;

-- Answers {accountId} or {refusal}. It does not raise, which would undo the count of wrong tries.
create function private.redeem_login_code(p_challenge_id uuid, p_code text) returns jsonb
language plpgsql as $$
declare
  v_challenge private.login_challenges;
  v_now timestamptz;
begin
  select * into v_challenge from private.login_challenges where id = p_challenge_id for update;
  v_now := private.account_now(v_challenge.account_id);
  if not found or v_now > v_challenge.sent_at + interval '10 minutes' then
    return jsonb_build_object('refusal', 'That code has expired. Ask for another.');
  elsif v_challenge.wrong_tries >= 5 then
    return jsonb_build_object('refusal', 'Too many wrong codes. Ask for another.');
  elsif not private.may_guess('code:' || v_challenge.account_id, v_now) then
    return jsonb_build_object('refusal', 'Too many wrong codes. Try again in a minute.');
  elsif not private.secret_matches(p_code, v_challenge.code_hash) then
    update private.login_challenges set wrong_tries = wrong_tries + 1 where id = p_challenge_id;
    perform private.count_wrong_guess('code:' || v_challenge.account_id, v_now);
    return jsonb_build_object('refusal', 'That code is not correct.');
  end if;
  -- Kept, though it has run out, so that a tablet which never heard of its sign-in can still ask for another code.
  update private.login_challenges set sent_at = sent_at - interval '1 day' where id = p_challenge_id;
  return jsonb_build_object('accountId', v_challenge.account_id);
end $$;

-- The same for a delegate's password.
create function private.redeem_password(p_email text, p_password text) returns jsonb
language plpgsql as $$
declare
  c_wrong constant jsonb := jsonb_build_object('refusal', 'Wrong email address or password.');
  v_account private.accounts;
begin
  select a.* into v_account from private.accounts a join auth.users u using (id)
  where u.email = p_email and a.role <> 'owner';
  if not found then
    return c_wrong;
  elsif not private.may_guess('password:' || v_account.id, private.account_now(v_account.id)) then
    return jsonb_build_object('refusal', 'Too many wrong passwords. Try again in a minute.');
  elsif not private.secret_matches(p_password, v_account.password_hash) then
    perform private.count_wrong_guess('password:' || v_account.id, private.account_now(v_account.id));
    return c_wrong;
  end if;
  return jsonb_build_object('accountId', v_account.id);
end $$;
