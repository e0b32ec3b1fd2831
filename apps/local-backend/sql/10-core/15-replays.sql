-- Answers to requests that the app repeats, with the same id, until it hears back.
create table private.request_answers (
  restaurant_id uuid not null references restaurants on delete cascade,
  scope text not null,
  request_id text not null,
  answer jsonb not null,
  primary key (restaurant_id, scope, request_id)
);

-- The answer that this request already got, or null when it is new.
create function private.replayed_answer(p_restaurant_id uuid, p_scope text, p_request_id text) returns jsonb
language plpgsql as $$
begin
  if coalesce(p_request_id, '') = '' then
    raise exception 'A request id is required.';
  end if;
  -- A retry may arrive while the first try still runs: it waits here, and then finds that one's answer.
  perform pg_advisory_xact_lock(hashtextextended(concat_ws(':', p_restaurant_id, p_scope, p_request_id), 0));
  return (
    select answer from private.request_answers
    where restaurant_id = p_restaurant_id and scope = p_scope and request_id = p_request_id
  );
end $$;

create function private.remember_answer(p_restaurant_id uuid, p_scope text, p_request_id text, p_answer jsonb)
returns jsonb
language sql as $$
  insert into private.request_answers (restaurant_id, scope, request_id, answer)
  values (p_restaurant_id, p_scope, p_request_id, coalesce(p_answer, 'null'))
  returning answer
$$;

-- The same pair for a request whose id must not be used again to ask for something else.
create function private.replayed_request(
  p_restaurant_id uuid, p_scope text, p_request_id uuid, p_parameters jsonb, p_refusal text
) returns jsonb
language plpgsql as $$
declare
  v_earlier jsonb := private.replayed_answer(p_restaurant_id, p_scope, p_request_id::text);
begin
  if v_earlier -> 'parameters' <> p_parameters then
    raise exception '%', p_refusal;
  end if;
  return v_earlier -> 'answer';
end $$;

create function private.remember_request(
  p_restaurant_id uuid, p_scope text, p_request_id uuid, p_parameters jsonb, p_answer jsonb
) returns jsonb
language sql as $$
  select private.remember_answer(
    p_restaurant_id, p_scope, p_request_id::text, jsonb_build_object('parameters', p_parameters, 'answer', p_answer)
  ) -> 'answer'
$$;
