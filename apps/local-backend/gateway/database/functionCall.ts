/*
 * Builds the SQL that calls a database function with named arguments. It picks the signature that
 * fits the given keys, lets Postgres unpack a single JSON parameter into typed columns, and wraps
 * the call according to what the function returns.
 */
import { Refusal } from '../refusal';
import { type Catalogue, quoteName, type Signature } from './catalogue';

/**
 * With parameters `a`, `b`, `c` and an optional count of 1, `a` and `b` must be given, `c` may be,
 * and an unknown `d` rules the signature out.
 */
function accepts({ parameters, optionalCount }: Signature, keys: string[]) {
  const required = parameters.slice(0, parameters.length - optionalCount);
  return (
    keys.every((key) => parameters.some(({ name }) => name === key)) &&
    required.every(({ name }) => keys.includes(name))
  );
}

/**
 * `json_agg` over no rows gives null, so the two kinds of set fall back to an empty list.
 */
const ANSWERS: Record<Signature['returns'], (call: string) => string> = {
  nothing: (call) => call,
  value: (call) => `to_json(${call})`,
  values: (call) => `(select coalesce(json_agg(result), '[]') from ${call} as result)`,
  rows: (call) => `(select coalesce(json_agg(result.*), '[]') from (select * from ${call}) as result)`,
};

/** The statement that calls a function with the given named arguments and answers its result as JSON text. */
export function functionCall(catalogue: Catalogue, schema: string, name: string, args: object) {
  // An undefined value counts as not sent, just as `JSON.stringify` drops it below; null counts as
  // sent.
  const keys = Object.entries(args).flatMap(([key, value]) => (value === undefined ? [] : key));
  const signature = catalogue.functions.find(
    (candidate) => candidate.schema === schema && candidate.name === name && accepts(candidate, keys),
  );
  if (!signature) {
    const wanted = `${schema}.${name}(${keys.sort().join(', ')})`;
    throw new Refusal(404, `Could not find the function ${wanted} in the schema cache`, 'PGRST202');
  }

  // Only the keys that were sent are passed, so that the others take their defaults.
  const sent = signature.parameters
    .filter((parameter) => keys.includes(parameter.name))
    .map((parameter) => ({ column: quoteName(parameter.name), type: parameter.type }));
  const named = sent.map(({ column }) => `${column} => args.${column}`);
  const call = `${quoteName(schema)}.${quoteName(name)}(${named.join(', ')})`;
  const select = `select ${ANSWERS[signature.returns](call)}::text`;
  if (sent.length === 0) return { text: select, params: [], returns: signature.returns };

  // The types come from the signature, so Postgres converts each JSON value to what the function
  // expects.
  const columns = sent.map(({ column, type }) => `${column} ${type}`);
  return {
    text: `${select} from jsonb_to_record($1::text::jsonb) as args(${columns.join(', ')})`,
    params: [JSON.stringify(args)],
    returns: signature.returns,
  };
}
