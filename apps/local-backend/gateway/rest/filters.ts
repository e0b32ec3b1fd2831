import { quoteName } from '../database/catalogue';
import { parseJson } from '../jsonBody';
import { Refusal } from '../refusal';
import { bracketedList, malformed, splitList, unquote } from './syntax';

/** One table of a statement. Names are checked against its columns, and values only ever bound. */
export interface Scope {
  table: string;
  alias: string;
  columns: Map<string, string>;
  /** Embedded as a parent, so that a list within it would be read again for every row that shares it. */
  isShared: boolean;
  bind(value: string | string[]): string;
  countCondition(weight?: number): void;
}

const COMPARISONS = new Map(
  Object.entries({
    eq: '=',
    neq: '<>',
    gt: '>',
    gte: '>=',
    lt: '<',
    lte: '<=',
    cs: '@>',
    cd: '<@',
    ov: '&&',
  }),
);

// The embedded database does not survive a stack overflow, so whatever can nest is bounded before it gets there.
const MAX_PATH_STEPS = 16;
// Each wildcard of a pattern is one more level, and each character may be compared at every place of a long text.
const PATTERN_LENGTH_OF_CONDITION = 5;

/** A column, or a path into one such as `snapshot->address->>city`. */
export function field(scope: Scope, text: string): { sql: string; type: string } {
  const [column = '', ...steps] = text.split('->');
  let type = scope.columns.get(column);
  if (!type) throw new Refusal(400, `column ${scope.table}.${column} does not exist`, '42703');
  if (steps.length > MAX_PATH_STEPS) throw malformed('path', text);
  let sql = `${scope.alias}.${quoteName(column)}`;
  for (const step of steps) {
    const asText = step.startsWith('>');
    sql = `(${sql} ${asText ? '->>' : '->'} ${scope.bind(asText ? step.slice(1) : step)}::text)`;
    type = asText ? 'text' : 'jsonb';
  }
  return { sql, type };
}

function checked(type: string, value: string): string {
  if (type.startsWith('json') && parseJson(value) === undefined) throw malformed('JSON', value);
  return value;
}

function comparison(scope: Scope, name: string, operator: string, value: string): string {
  scope.countCondition();
  const { sql, type } = field(scope, name);
  if (operator === 'is' && /^(null|true|false)$/.test(value)) return `${sql} is ${value}`;
  if (operator === 'in') {
    const values = bracketedList(value).map((entry) => checked(type, unquote(entry)));
    return `${sql} = any (${scope.bind(values)}::text[]::${type}[])`;
  }
  if (operator === 'like' || operator === 'ilike') {
    scope.countCondition(value.length / PATTERN_LENGTH_OF_CONDITION);
    return `${sql} ${operator} ${scope.bind(value.replaceAll('*', '%'))}::text`;
  }
  const symbol = COMPARISONS.get(operator);
  if (!symbol) throw malformed('filter', `${operator}.${value}`);
  return `${sql} ${symbol} ${scope.bind(checked(type, value))}::text::${type}`;
}

function columnFilter(scope: Scope, name: string, text: string, readValue = (value: string) => value) {
  const [, negated, operator, value = ''] = /^(not\.)?([a-z]+)\.(.*)$/s.exec(text) ?? [];
  if (!operator) throw malformed('filter', text);
  return `${negated ? 'not ' : ''}(${comparison(scope, name, operator, readValue(value))})`;
}

function logicEntry(scope: Scope, text: string): string {
  const [, group, list = ''] = /^((?:not\.)?(?:and|or))(\(.*)$/s.exec(text) ?? [];
  if (group) return filter(scope, group, list);
  const [, name, condition = ''] = /^([^.]+)\.(.*)$/s.exec(text) ?? [];
  if (!name) throw malformed('logic tree', text);
  return columnFilter(scope, name, condition, unquote);
}

/** The condition of one query parameter: `status=eq.open`, or `or=(a.is.null,b.gt.3)`. */
export function filter(scope: Scope, key: string, text: string): string {
  const [, negated, joiner] = /^(not\.)?(and|or)$/.exec(key) ?? [];
  if (!joiner) return columnFilter(scope, key, text);
  const entries = bracketedList(text).map((entry) => logicEntry(scope, entry.trim()));
  if (entries.length === 0) throw malformed('logic tree', text);
  return `${negated ? 'not ' : ''}(${entries.join(` ${joiner} `)})`;
}

export function ordering(scope: Scope, text: string): string {
  const terms = splitList(text).map((term) => {
    const [, name, direction = 'asc', nulls] =
      /^([^.]+)(?:\.(asc|desc))?(?:\.nulls(first|last))?$/.exec(term) ?? [];
    if (!name) throw malformed('order', text);
    scope.countCondition();
    return `${field(scope, name).sql} ${direction}${nulls ? ` nulls ${nulls}` : ''}`;
  });
  if (terms.length === 0) throw malformed('order', text);
  return terms.join(', ');
}
