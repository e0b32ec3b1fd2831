import type { ArrowFunctionExpression, Function as FunctionNode, Node } from 'oxc-parser';
import { importedPath, type Source, type Sources, walk } from './sources';

export type AnyFunction = FunctionNode | ArrowFunctionExpression;

export const isFunction = (node: Node): node is AnyFunction =>
  node.type === 'FunctionDeclaration' ||
  node.type === 'FunctionExpression' ||
  node.type === 'ArrowFunctionExpression';

/** The name called: `f` for `f()`, and also for `a.f()`. */
export function calleeName(node: Node): string | null {
  if (node.type !== 'CallExpression') return null;
  const callee = node.callee.type === 'MemberExpression' ? node.callee.property : node.callee;
  return callee.type === 'Identifier' ? callee.name : null;
}

/** What a name stands for. `value` is null when that cannot be told from the source, as for a parameter. */
export interface Binding {
  source: Source;
  scope: Node;
  value: Node | null;
}

function declares(pattern: Node, name: string): boolean {
  let found = false;
  walk(pattern, (node) => {
    found ||= node.type === 'Identifier' && node.name === name;
  });
  return found;
}

function bindingIn(sources: Sources, source: Source, scope: Node, name: string): Binding | null {
  const bound = (value: Node | null) => ({ source, scope, value });
  if (isFunction(scope)) return scope.params.some((param) => declares(param, name)) ? bound(null) : null;
  if (scope.type !== 'Program' && scope.type !== 'BlockStatement') return null;

  for (const entry of scope.body) {
    const statement = entry.type === 'ExportNamedDeclaration' ? entry.declaration : entry;
    if (statement?.type === 'FunctionDeclaration' && statement.id?.name === name) return bound(statement);
    if (statement?.type === 'VariableDeclaration') {
      const declarator = statement.declarations.find(({ id }) => declares(id, name));
      if (declarator) return bound(declarator.id.type === 'ObjectPattern' ? null : declarator.init);
    }
    if (statement?.type === 'ImportDeclaration') {
      const specifier = statement.specifiers.find(({ local }) => local.name === name);
      if (!specifier) continue;
      const path = importedPath(source.path, statement.source.value);
      const origin = sources.get(`${path}.ts`) ?? sources.get(`${path}.tsx`);
      if (!origin || specifier.type !== 'ImportSpecifier' || specifier.imported.type !== 'Identifier')
        return bound(null);
      return bindingIn(sources, origin, origin.program, specifier.imported.name);
    }
  }
  return null;
}

/** Follows a name outwards through its scopes, and through an import into the file that defines it. */
export function resolveName(
  sources: Sources,
  source: Source,
  ancestors: Node[],
  name: string,
): Binding | null {
  for (const scope of ancestors.toReversed()) {
    const binding = bindingIn(sources, source, scope, name);
    if (binding) return binding;
  }
  return null;
}
