-- `public` is all that the gateway offers to the app. Nothing in the other schemas has an address.
create schema auth;
create schema gateway;
create schema private;
create schema extensions;
create extension pgcrypto with schema extensions;

-- Roles belong to the whole server, so another database may have made this one, even at this very moment.
do $$
begin
  create role authenticated nologin;
exception when duplicate_object or unique_violation then
  null;
end $$;

do $$
begin
  if not pg_has_role('authenticated', 'member') then
    grant authenticated to current_user;
  end if;
end $$;

revoke all on schema public from public;
grant usage on schema public, private, auth to authenticated;

-- Every function may be run by a signed-in caller, and by nobody else. The web API reaches the private ones.
alter default privileges revoke execute on functions from public;
alter default privileges in schema public, private, auth grant execute on functions to authenticated;

create table gateway.settings (
  name text primary key,
  value text not null
);
