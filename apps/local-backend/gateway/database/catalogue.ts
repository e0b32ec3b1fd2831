/*
 * Reads from Postgres's system tables which tables, foreign keys and functions exist. The queries
 * name their output after the fields of the interfaces, so rows are used as they come, and a
 * renamed field needs its alias renamed too. `createDatabase` reads the catalogue once, so later
 * schema changes do not show in it.
 */
import type { Connection } from './driver';

export interface ForeignKey {
  name: string;
  table: string;
  columns: string[];
  target: string;
  targetColumns: string[];
  /** At most one row can point at each target. */
  isUnique: boolean;
}

/**
 * Overloads of a function give one entry each, under the same name.
 */
export interface Signature {
  schema: string;
  name: string;
  parameters: { name: string; type: string }[];
  /** The last this many parameters have defaults. */
  optionalCount: number;
  returns: 'nothing' | 'value' | 'values' | 'rows';
}

/** The only source of the names that a request may put into SQL. */
export interface Catalogue {
  /** Public tables and views, each with its columns' types. */
  tables: Map<string, Map<string, string>>;
  foreignKeys: ForeignKey[];
  functions: Signature[];
}

/**
 * Inner quotes are doubled, so `a"b` becomes `"a""b"`. Quoting also keeps capitals, which Postgres
 * would otherwise fold to lower case.
 */
export const quoteName = (name: string) => `"${name.replaceAll('"', '""')}"`;

/**
 * Positive numbers leave out system columns, and dropped columns linger in `pg_attribute` until
 * filtered. Types come without their modifiers: `numeric(10,2)` reads as `numeric`.
 */
const TABLES = `
  select c.relname as name, json_agg(array[a.attname::text, format_type(a.atttypid, null)] order by a.attnum) as columns
  from pg_class c
  join pg_attribute a on a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
  where c.relnamespace = 'public'::regnamespace and c.relkind in ('r', 'v', 'm', 'p')
  group by c.relname`;

/**
 * Keeps the key's own column order: for numbers {3,1}, column 3 comes first. `columns` and
 * `targetColumns` therefore match pair by pair.
 */
const columnNames = (table: string, numbers: string) => `(
  select json_agg(attname order by array_position(${numbers}, attnum))
  from pg_attribute where attrelid = ${table} and attnum = any (${numbers}))`;

/**
 * A unique constraint on part of the key is enough: if `a` alone is unique, so is the pair `a, b`.
 */
const FOREIGN_KEYS = `
  select k.conname as name, source.relname as table, target.relname as target,
    ${columnNames('k.conrelid', 'k.conkey')} as columns,
    ${columnNames('k.confrelid', 'k.confkey')} as "targetColumns",
    exists (
      select from pg_constraint u
      where u.conrelid = k.conrelid and u.contype in ('p', 'u') and u.conkey <@ k.conkey
    ) as "isUnique"
  from pg_constraint k
  join pg_class source on source.oid = k.conrelid and source.relnamespace = 'public'::regnamespace
  join pg_class target on target.oid = k.confrelid and target.relnamespace = 'public'::regnamespace
  where k.contype = 'f'`;

/**
 * Postgres leaves `proallargtypes` and `proargmodes` null when all parameters are plain inputs,
 * hence the fallbacks. Modes `i` and `b` are what a caller passes; `o` and `t` only describe
 * results.
 */
const FUNCTIONS = `
  select n.nspname as schema, p.proname as name, p.pronargdefaults as "optionalCount",
    (
      select coalesce(json_agg(json_build_object('name', a.name, 'type', format_type(a.type, null)) order by a.place), '[]')
      from unnest(coalesce(p.proallargtypes, p.proargtypes::oid[]), p.proargnames, p.proargmodes)
        with ordinality as a(type, name, mode, place)
      where coalesce(a.mode, 'i') in ('i', 'b')
    ) as parameters,
    case
      when p.prorettype = 'void'::regtype then 'nothing'
      when not p.proretset then 'value'
      when t.typtype = 'c' or p.proargmodes && '{o,b,t}' then 'rows'
      else 'values'
    end as returns
  from pg_proc p
  join pg_namespace n on n.oid = p.pronamespace
  join pg_type t on t.oid = p.prorettype
  where n.nspname in ('public', 'private') and p.prokind = 'f' and p.prorettype <> 'trigger'::regtype`;

export async function readCatalogue(connection: Pick<Connection, 'query'>): Promise<Catalogue> {
  const tables = await connection.query<{ name: string; columns: [string, string][] }>(TABLES);
  return {
    tables: new Map(tables.map(({ name, columns }) => [name, new Map(columns)])),
    foreignKeys: await connection.query<ForeignKey>(FOREIGN_KEYS),
    functions: await connection.query<Signature>(FUNCTIONS),
  };
}
