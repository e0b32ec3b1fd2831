-- Every PIN, code and password is tried through here. Five wrong guesses within ten minutes shut the way for a
-- minute, and so does each one after them. A right guess clears nothing, or anybody who knew one PIN could go on
-- guessing at the others; and the wait never grows, so nobody can keep the staff from a till by guessing at it.
-- A whole team types its PINs at one till, so of those it takes ten.
create table private.wrong_guesses (
  -- What is being guessed at. Never anything that the caller can choose.
  subject text not null,
  guessed_at timestamptz not null
);
create index on private.wrong_guesses (subject);

create function private.seconds_until_next_guess(p_subject text, p_now timestamptz) returns integer
language sql stable as $$
  select case
    when count(*) >= case when p_subject like 'pin:%' then 10 else 5 end
    then greatest(0, ceil(extract(epoch from max(guessed_at) + interval '1 minute' - p_now)))
    else 0
  end
  from private.wrong_guesses where subject = p_subject
$$;

-- Guesses that arrive together wait their turn here.
create function private.may_guess(p_subject text, p_now timestamptz) returns boolean
language plpgsql as $$
begin
  perform pg_advisory_xact_lock(hashtextextended('guesses:' || p_subject, 0));
  return private.seconds_until_next_guess(p_subject, p_now) = 0;
end $$;

-- Whoever calls this must not raise afterwards, which would undo the count.
create function private.count_wrong_guess(p_subject text, p_now timestamptz) returns void
language sql as $$
  delete from private.wrong_guesses where subject = p_subject and guessed_at < p_now - interval '10 minutes';
  insert into private.wrong_guesses values (p_subject, p_now);
$$;
