-- One for each installation of the app, whichever accounts and locations it is used with.
create table private.installations (
  id uuid primary key default gen_random_uuid(),
  -- The installation proves itself with the token that it was given when it registered.
  token_digest bytea not null,
  account_id uuid references private.accounts on delete set null,
  package_name text,
  version_code bigint,
  version_name text,
  reported_at timestamptz
);

create table private.installation_downloads (
  installation_id uuid not null references private.installations on delete cascade,
  sha256 text not null,
  version_code bigint not null,
  primary key (installation_id, sha256)
);

create function private.register_installation() returns jsonb
language sql security definer set search_path = public as $$
  with secret as (select gen_random_uuid()::text as token)
  insert into private.installations (token_digest, account_id)
  select sha256(token::bytea), auth.uid() from secret
  returning jsonb_build_object('installationId', id, 'token', (select token from secret))
$$;

create function private.report_installation(
  p_id uuid, p_token uuid, p_package_name text, p_version_code bigint, p_version_name text, p_download jsonb
) returns void
language plpgsql security definer set search_path = public as $$
begin
  update private.installations
  set account_id = auth.uid(),
      package_name = p_package_name,
      version_code = p_version_code,
      version_name = p_version_name,
      reported_at = now()
  where id = p_id and token_digest = sha256(p_token::text::bytea);
  if not found then
    raise exception 'This installation is not registered.' using errcode = 'PT403';
  end if;

  if p_download is not null then
    insert into private.installation_downloads (installation_id, sha256, version_code)
    values (p_id, p_download ->> 'sha256', (p_download ->> 'versionCode')::bigint)
    on conflict do nothing;
  end if;
end $$;
