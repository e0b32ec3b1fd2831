/*
 * Turns what a client asks to watch into a yes-or-no test for changes. The schema vets the shape
 * of the request, then the table and the filter's column are looked up in the catalogue once, so a
 * bad request fails at joining and the returned closure needs no database.
 */
import { z } from 'zod';
import type { Catalogue } from '../database/catalogue';
import type { Row } from '../database/driver';
import { Refusal } from '../refusal';
import { bracketedList, malformed, unquote } from '../rest/syntax';

export interface Change {
  tenant_id: string;
  table_name: string;
  type: 'INSERT' | 'UPDATE' | 'DELETE';
  record: Row | null;
  old_record: Row | null;
  made_at: string;
}

/** One `.on('postgres_changes', …)` of a channel, as the client sends it. */
export const bindingSchema = z.object({
  event: z.enum(['*', 'INSERT', 'UPDATE', 'DELETE']),
  schema: z.literal('public'),
  table: z.string(),
  filter: z.string().optional(),
});

function rowTest(columns: Map<string, string>, filter: string): (row: Row) => boolean {
  // `tab_number=eq.7` splits into `tab_number`, `eq` and `7`. Text that does not match, such as
  // `id=1`, leaves the column empty and is refused just below.
  const [, column = '', operator, value = ''] = /^(\w+)=(eq|neq|in)\.(.*)$/s.exec(filter) ?? [];
  if (!columns.has(column)) throw malformed('filter', filter);
  const values = operator === 'in' ? bracketedList(value).map(unquote) : [value];
  // Compared as text, so a numeric 7 equals `7`. For `neq.7` that row gives true !== true and is
  // left out.
  return (row) => values.includes(String(row[column])) !== (operator === 'neq');
}

/** Whether a change is one that the binding asks for. Who may see it is decided elsewhere. */
export function changeTest(catalogue: Catalogue, { event, table, filter }: z.infer<typeof bindingSchema>) {
  const columns = catalogue.tables.get(table);
  if (!columns) throw new Refusal(404, `There is no table named ${table}.`);
  const passes = filter ? rowTest(columns, filter) : () => true;
  return (change: Change) =>
    change.table_name === table &&
    (event === '*' || event === change.type) &&
    passes(change.record ?? change.old_record ?? {});
}
