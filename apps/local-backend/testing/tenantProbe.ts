import { randomUUID } from 'node:crypto';
import type { Catalogue, Signature } from '../gateway/database/catalogue';
import type { TestRestaurant } from './createRestaurant';

const UUID = /[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}/g;

export const idsIn = (value: unknown): string[] => JSON.stringify(value ?? null).match(UUID) ?? [];

/** Every stored row of the restaurant by table, public or private, the newest rows first. */
export async function rowsOf({ sql, restaurantId }: TestRestaurant) {
  const tables = await sql<{ name: string }>(`
    select c.oid::regclass::text as name
    from pg_class c join pg_attribute a on a.attrelid = c.oid and a.attname = 'restaurant_id'
    where c.relkind = 'r'`);
  const parts = tables.map(({ name }) => {
    const rows = `select json_agg(t.* order by t.ctid desc) from ${name} t where restaurant_id = $1`;
    return `select '${name}' as name, coalesce((${rows}), '[]') as rows`;
  });
  parts.push(`select 'restaurants', json_agg(r.*) from restaurants r where id = $1`);
  const found = await sql<{ name: string; rows: Record<string, unknown>[] }>(parts.join(' union all '), [
    restaurantId,
  ]);
  return Object.fromEntries(found.map(({ name, rows }) => [name, rows]));
}

export type TenantRows = Awaited<ReturnType<typeof rowsOf>>;

/** The id that a parameter such as `p_session_id` asks for, found by the table whose name fits best. */
function idFor(parameter: string, rows: TenantRows) {
  const noun = parameter.replace(/^p_|_ids?$/g, '');
  const [table = ''] = Object.keys(rows)
    .filter((name) => new RegExp(`(^|_)${noun.replace(/y$/, '(y|ie)')}s?$`).test(name))
    .sort((a, b) => a.length - b.length);
  return rows[table]?.[0]?.id ?? randomUUID();
}

const PLAIN_VALUES: [type: RegExp, value: unknown][] = [
  [/\[\]$/, []],
  [/^json/, {}],
  [/^bool/, false],
  [/^(date|timestamp)/, '2026-06-12'],
  [/^time/, '12:00'],
  [/int|numeric|double|real/, 1],
  [/^(text|character)/, '1234'],
];

/** Where a plainer value is refused whoever sends it, which would hide a missing check. */
const FITTING_VALUES: Record<string, (rows: TenantRows) => unknown> = {
  'apply_pos_reservation_operation p_command': ({ restaurant_reservations: bookings = [] }) => {
    const booking = bookings.find((row) => row.status === 'confirmed' && row.table_id);
    return { kind: 'assign', assignments: [{ reservationId: booking?.id, tableId: booking?.table_id }] };
  },
  'pos_kds_action p_action': () => 'accept',
  'pos_kds_action p_expected_revision': () => 0,
  'update_pos_item_availability p_status': () => 'out_of_stock',
  'update_pos_item_colors p_items': ({ items = [] }) => [{ id: items[0]?.id, colorHex: '#123456' }],
  'update_pos_item_details p_field': () => 'name',
};

/** JSON can hold ids, too. */
export const takesId = ({ type }: Signature['parameters'][number]) => /^(uuid|json)/.test(type);

/** Plausible arguments, each id taken from the rows that `rowsFor` chooses for its parameter. */
export function argumentsFor(
  { name: callee, parameters }: Signature,
  rowsFor: (parameter: string) => TenantRows,
) {
  const entries = parameters.map(({ name, type }) => {
    const fittingValue = FITTING_VALUES[`${callee} ${name}`];
    if (fittingValue) return [name, fittingValue(rowsFor(name))];
    if (type === 'uuid') return [name, idFor(name, rowsFor(name))];
    if (type === 'uuid[]') return [name, [idFor(name, rowsFor(name))]];
    return [name, PLAIN_VALUES.find(([pattern]) => pattern.test(type))?.[1] ?? null];
  });
  return Object.fromEntries(entries) as Record<string, unknown>;
}

/** The foreign keys by which a row of one restaurant points at a row of another. */
export async function crossedKeys({ sql }: TestRestaurant, { tables, foreignKeys }: Catalogue) {
  const checks = foreignKeys
    .filter((key) => [key.table, key.target].every((table) => tables.get(table)?.has('restaurant_id')))
    .map(
      (key) => `
        select '${key.name}' as name from ${key.table} a
        join ${key.target} b on a.${key.columns[0]} = b.${key.targetColumns[0]}
        where a.restaurant_id <> b.restaurant_id and '${key.columns[0]}' <> 'restaurant_id'`,
    );
  return (await sql<{ name: string }>(checks.join(' union '))).map(({ name }) => name);
}
