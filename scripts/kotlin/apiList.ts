import { ANY, internalName, readLine, type Scope, type Type } from './apiLine';
import { ACCESS, type Constant, type Nullness, type StubClass, type StubMember } from './classFile';

const nameOf = ({ descriptor }: Type) => descriptor.slice(1, -1);

function constantOf(line: string): Constant | undefined {
  const [, type, value = ''] = /(\w+) [\w$]+ = (.*);/.exec(line) ?? [];
  if (type === 'int') return Number(value);
  if (type === 'long') return BigInt(value.replace('L', ''));
  return type === 'String' ? JSON.parse(value) : undefined;
}

function readMember(line: string, owner: StubClass, outer: Scope): StubMember {
  const reader = readLine(line);
  const what = reader.next();
  const nullness = reader.nullness();
  let access = reader.access();
  if (what === 'field' || what === 'enum_constant') {
    const { descriptor, signature } = reader.type(outer);
    if (what === 'enum_constant') access |= ACCESS.enum;
    return { name: reader.next(), access, descriptor, signature, nullness, constant: constantOf(line) };
  }
  const { scope, signature: variables } = reader.typeParameters(outer);
  const result = what === 'ctor' ? { descriptor: 'V', signature: 'V' } : reader.type(scope);
  const name = reader.next();
  reader.next();
  const parameters: Nullness[] = [];
  const types: Type[] = [];
  while (!reader.skip(')')) {
    if (reader.skip(',')) continue;
    parameters.push(reader.nullness());
    types.push(reader.type(scope));
  }
  if (line.includes('...)')) access |= ACCESS.varargs;
  if (owner.access & ACCESS.interface && !(access & (ACCESS.default | ACCESS.static)))
    access |= ACCESS.abstract;
  return {
    name: what === 'ctor' ? '<init>' : name,
    access,
    descriptor: `(${types.map((each) => each.descriptor).join('')})${result.descriptor}`,
    signature: `${variables}(${types.map((each) => each.signature).join('')})${result.signature}`,
    nullness,
    parameters,
    hasDefault: reader.skip('default'),
  };
}

const enumOf = (name: string): Type => ({
  descriptor: 'Ljava/lang/Enum;',
  signature: `Ljava/lang/Enum<L${name};>;`,
});

const KINDS: Record<string, number> = {
  interface: ACCESS.interface | ACCESS.abstract,
  '@interface': ACCESS.interface | ACCESS.abstract | ACCESS.annotation,
  enum: ACCESS.enum,
};

/**
 * Reads Android's own list of its public API, whose lines are much like Java. A class that is known already gets the
 * members of its second appearance too.
 */
export function readApiList(list: string, classes: Map<string, StubClass>): void {
  const scopes = new Map<string, Scope>();
  let place = '';
  let current: StubClass | undefined;
  for (const line of list.split('\n').map((each) => each.trim())) {
    if (!line || line.startsWith('//')) continue;
    if (line.startsWith('package ')) place = line.split(' ')[1] ?? '';
    else if (line === '}') current = undefined;
    else if (current) current.members.push(readMember(line, current, scopes.get(current.name) ?? new Map()));
    else {
      const reader = readLine(line);
      reader.nullness();
      const access = reader.access();
      const kind = reader.next();
      const name = internalName(`${place}.${reader.next()}`);
      const outer = scopes.get(name.slice(0, Math.max(0, name.lastIndexOf('$'))));
      const { scope, signature } = reader.typeParameters(outer ?? new Map());
      scopes.set(name, scope);
      const isInterface = kind.endsWith('interface');
      const extended = reader.skip('extends') ? reader.types(scope, 'implements', '{') : [];
      reader.skip('implements');
      const implemented = reader.types(scope, '{');
      const parent = kind === 'enum' ? enumOf(name) : (!isInterface && extended[0]) || ANY;
      const interfaces = isInterface ? extended : implemented;
      current = classes.get(name) ?? {
        name,
        access: access | (KINDS[kind] ?? 0),
        parent: nameOf(parent),
        interfaces: interfaces.map(nameOf),
        members: [],
        nested: [],
      };
      if (signature || !classes.has(name))
        current.signature = signature + [parent, ...interfaces].map((each) => each.signature).join('');
      classes.set(name, current);
    }
  }
}
