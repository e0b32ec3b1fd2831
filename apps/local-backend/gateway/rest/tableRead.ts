import { type Catalogue, quoteName } from '../database/catalogue';
import { Refusal } from '../refusal';
import { field, filter, ordering, type Scope } from './filters';
import { findRelation } from './relation';
import { malformed, splitList } from './syntax';

type Parameter = [key: string, value: string];

const EMBED = /^(?:(\w+):)?(\w+)((?:!\w+)*)\((.*)\)$/s;
const COLUMN = /^(?:(\w+):)?((?:\w+->>?)*(\w+))$/;

// The embedded database serves nobody else during a read and cannot be interrupted, so a read's work is bounded here.
const MAX_TABLES = 10;
const MAX_CONDITIONS = 50;
/** A statement counts its parameters in 16 bits. */
const MAX_VALUES = 65_535;
/** A hosted gateway leaves the rest out as well, without a word. */
const MAX_ROWS = 1_000;

const tooMany = (what: string) => new Refusal(400, `This query has too many ${what}.`, 'PGRST100');

const asList = (rows: string) =>
  `(select coalesce(json_agg(found.*), '[]') from (select * from (${rows}) as whole limit ${MAX_ROWS}) as found)`;
const asObject = (rows: string) => `(select to_json(found.*) from (${rows}) as found)`;

function count(scope: Scope, text: string) {
  if (!/^\d{1,15}$/.test(text)) throw malformed('range', text);
  return `${scope.bind(text)}::text::bigint`;
}

/** The statement that answers `GET /<table>?<query>` with a JSON list. */
export function tableRead(catalogue: Catalogue, rootTable: string, query: URLSearchParams) {
  const params: unknown[] = [];
  let aliasCount = 0;
  let conditionCount = 0;

  function bind(value: string | string[]) {
    if (params.length === MAX_VALUES) throw tooMany('values');
    return `$${params.push(value)}`;
  }

  function countCondition(weight = 1) {
    conditionCount += weight;
    if (conditionCount > MAX_CONDITIONS) throw tooMany('conditions');
  }

  function scopeOf(table: string, isShared = false): Scope {
    if (aliasCount === MAX_TABLES) throw tooMany('tables');
    const columns = catalogue.tables.get(table);
    if (!columns) {
      throw new Refusal(404, `Could not find the table 'public.${table}' in the schema cache`, 'PGRST205');
    }
    return { table, columns, alias: `t${aliasCount++}`, isShared, bind, countCondition };
  }

  /** `parameters` are this table's own and, behind their names and a dot, those of the tables embedded in it. */
  function select(scope: Scope, selection: string, parameters: Parameter[], conditions: string[]): string {
    let own = parameters;

    function embed([, alias, table = '', marks = '', inner = '']: RegExpExecArray) {
      const name = alias ?? table;
      const hints = marks.split('!').slice(1);
      const hint = hints.find((mark) => mark !== 'inner' && mark !== 'left');
      const relation = findRelation(catalogue, scope.table, table, hint);
      if (relation.isList && scope.isShared) throw tooMany('rows: a list is embedded in a parent');
      const isEmbedded = ([key]: Parameter) => key.startsWith(`${name}.`);
      const handed = own
        .filter(isEmbedded)
        .map(([key, value]): Parameter => [key.slice(name.length + 1), value]);
      own = own.filter((parameter) => !isEmbedded(parameter));

      const child = scopeOf(table, !relation.isList);
      const rows = select(child, inner, handed, [relation.on(scope.alias, child.alias)]);
      if (hints.includes('inner')) conditions.push(`exists (${rows})`);
      return `${relation.isList ? asList(rows) : asObject(rows)} as ${quoteName(name)}`;
    }

    const outputs = splitList(selection).map((entry) => {
      if (entry === '*') return `${scope.alias}.*`;
      const embedded = EMBED.exec(entry);
      if (embedded) return embed(embedded);
      const [, alias, path, lastName = ''] = COLUMN.exec(entry) ?? [];
      if (!path) throw malformed('select parameter', entry);
      return `${field(scope, path).sql} as ${quoteName(alias ?? lastName)}`;
    });

    const tail = { order: '', limit: '', offset: '' };
    for (const [key, value] of own) {
      if (key !== 'order' && key !== 'limit' && key !== 'offset') conditions.push(filter(scope, key, value));
      else if (tail[key]) throw malformed(`a second ${key}`, value);
      else if (key === 'order') tail.order = `order by ${ordering(scope, value)}`;
      else tail[key] = `${key} ${count(scope, value)}`;
    }
    return `select ${outputs.join(', ')} from public.${quoteName(scope.table)} as ${scope.alias}
      where ${conditions.join(' and ') || 'true'} ${tail.order} ${tail.limit} ${tail.offset}`;
  }

  const selection = (query.get('select') ?? '*').replace(/\s/g, '');
  const parameters = [...query].filter(([key]) => key !== 'select');
  return { text: `select ${asList(select(scopeOf(rootTable), selection, parameters, []))}::text`, params };
}
