import { isRecord } from '../jsonBody';
import { type Catalogue, quoteName } from './catalogue';
import type { Connection, Row } from './driver';
import { functionCall } from './functionCall';

export interface Sql {
  /** The rows of one statement. Objects and lists of objects bind as JSON, other lists as arrays. */
  <Result = Row>(text: string, params?: unknown[]): Promise<Result[]>;
  /** The first column of the first row; null when there is no row. */
  value<Value = unknown>(text: string, params?: unknown[]): Promise<Value>;
  /** Inserts the rows, and answers them as stored. A column that a row leaves out is as `shared` has it, or its default. */
  insert<Result = Row & { id: string }>(table: string, rows: object[], shared?: object): Promise<Result[]>;
  /** Calls `name` or `private.name` with named arguments, and answers as the gateway would. */
  call<Result = unknown>(name: string, args?: object): Promise<Result>;
}

const bindable = (param: unknown) =>
  Array.isArray(param) && param.some(isRecord) ? JSON.stringify(param) : param;

/** Neighbouring rows that give the same columns can share a statement. */
function batchesOf(rows: object[]) {
  const batches: { columns: string; rows: object[] }[] = [];
  for (const row of rows) {
    const given = Object.entries(row).flatMap(([name, value]) =>
      value === undefined ? [] : quoteName(name),
    );
    const columns = given.sort().join(', ');
    const last = batches.at(-1);
    if (last?.columns === columns) last.rows.push(row);
    else batches.push({ columns, rows: [row] });
  }
  return batches;
}

export function createSql(connection: Connection, catalogue: Catalogue): Sql {
  const query = <Result = Row>(text: string, params: unknown[] = []) =>
    connection.query<Result>(text, params.map(bindable));

  async function value<Value>(text: string, params?: unknown[]) {
    const [row = {}] = await query(text, params);
    return (Object.values(row)[0] ?? null) as Value;
  }

  async function insert<Result>(table: string, rows: object[], shared: object = {}) {
    const target = table.split('.').map(quoteName).join('.');
    const stored: Result[][] = [];
    for (const batch of batchesOf(rows.map((row) => ({ ...shared, ...row })))) {
      const source = `select ${batch.columns} from jsonb_populate_recordset(null::${target}, $1::jsonb)`;
      stored.push(
        await query(`insert into ${target} (${batch.columns}) ${source} returning *`, [batch.rows]),
      );
    }
    return stored.flat();
  }

  async function call<Result>(qualifiedName: string, args: object = {}) {
    const [name = '', schema = 'public'] = qualifiedName.split('.').reverse();
    const { text, params } = functionCall(catalogue, schema, name, args);
    return JSON.parse((await value<string | null>(text, params)) || 'null') as Result;
  }

  return Object.assign(query, { value, insert, call });
}
