import { ACCESS, type Constant, type Nullness, type StubClass, type StubMember } from './classFile';

const PRIMITIVES: Record<string, string> = {
  boolean: 'Z',
  byte: 'B',
  char: 'C',
  double: 'D',
  float: 'F',
  int: 'I',
  long: 'J',
  short: 'S',
  void: 'V',
};

/** A type as the JVM sees it, and with its type arguments. */
type Type = { descriptor: string; signature: string };
const ANY: Type = { descriptor: 'Ljava/lang/Object;', signature: 'Ljava/lang/Object;' };
/** Type variables, each with the type that stands for it in a descriptor. */
type Scope = ReadonlyMap<string, string>;

/** "android.view.View.OnClickListener" as "android/view/View$OnClickListener". */
function internalName(name: string): string {
  const [, place = '', own = name] = /^((?:[a-z]\w*\.)*)(.+)$/.exec(name) ?? [];
  return `${place.replaceAll('.', '/') || 'java/lang/'}${own.replaceAll('.', '$')}`;
}

function createReader(line: string) {
  const tokens = line.match(/@?[\w$]+(?:\.[\w$]+)*|\.{3}|"(?:[^"\\]|\\.)*"|\S/g) ?? [];
  let at = 0;
  const peek = () => tokens[at];
  const next = () => tokens[at++] ?? '';
  const skip = (token: string) => peek() === token && Boolean(next());

  /** What annotations say of null. The rest of them is passed over. */
  function nullness(): Nullness {
    let found: Nullness;
    while (peek()?.startsWith('@') && peek() !== '@interface') {
      const name = next().slice(1);
      if (name === 'NonNull' || name === 'Nullable') found = name;
      if (peek() !== '(') continue;
      let depth = 0;
      do {
        const token = next();
        depth += token === '(' ? 1 : token === ')' ? -1 : 0;
      } while (depth > 0);
    }
    return found;
  }

  function access(): number {
    let found = 0;
    while (
      /^(public|protected|private|static|final|abstract|default|deprecated|synchronized|native|volatile|transient|strictfp)$/.test(
        peek() ?? '',
      )
    )
      found |= ACCESS[next() as keyof typeof ACCESS] ?? 0;
    return found;
  }

  function type(scope: Scope): Type {
    nullness();
    if (skip('?')) {
      if (skip('extends')) return { descriptor: '', signature: `+${type(scope).signature}` };
      if (skip('super')) return { descriptor: '', signature: `-${type(scope).signature}` };
      return { descriptor: '', signature: '*' };
    }
    const name = next();
    const bound = scope.get(name);
    let descriptor: string = PRIMITIVES[name] ?? bound ?? `L${internalName(name)};`;
    let signature = bound ? `T${name};` : descriptor;
    if (skip('<')) {
      const own = types(scope, '>').map((each) => each.signature);
      signature = `${signature.slice(0, -1)}<${own.join('')}>;`;
      next();
    }
    while (peek() === '[' || peek() === '...') {
      if (next() === '[') next();
      descriptor = `[${descriptor}`;
      signature = `[${signature}`;
    }
    return { descriptor, signature };
  }

  /** The types up to a word that ends their list. */
  function types(scope: Scope, ...ends: string[]): Type[] {
    const found: Type[] = [];
    while (!ends.includes(peek() ?? '')) if (!skip(',')) found.push(type(scope));
    return found;
  }

  /** "<T extends View>" and the like, and what its names mean until the end of their class or method. */
  function typeParameters(outer: Scope): { scope: Scope; signature: string } {
    if (!skip('<')) return { scope: outer, signature: '' };
    const scope = new Map(outer);
    let signature = '';
    while (!skip('>')) {
      if (skip(',')) continue;
      const name = next();
      const bounds = skip('extends') ? [type(scope)] : [];
      while (skip('&')) bounds.push(type(scope));
      if (bounds.length === 0) bounds.push(ANY);
      scope.set(name, bounds[0]?.descriptor ?? '');
      signature += `${name}:${bounds.map((each) => each.signature).join(':')}`;
    }
    return { scope, signature: `<${signature}>` };
  }

  return { peek, next, skip, nullness, access, type, types, typeParameters };
}

const nameOf = ({ descriptor }: Type) => descriptor.slice(1, -1);

function constantOf(line: string): Constant | undefined {
  const [, type, value = ''] = /(\w+) [\w$]+ = (.*);/.exec(line) ?? [];
  if (type === 'int') return Number(value);
  if (type === 'long') return BigInt(value.replace('L', ''));
  return type === 'String' ? JSON.parse(value) : undefined;
}

function readMember(line: string, owner: StubClass, outer: Scope): StubMember {
  const reader = createReader(line);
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
      const reader = createReader(line);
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
      const ENUM = { descriptor: 'Ljava/lang/Enum;', signature: `Ljava/lang/Enum<L${name};>;` };
      const parent = kind === 'enum' ? ENUM : (!isInterface && extended[0]) || ANY;
      const interfaces = isInterface ? extended : implemented;
      const whole = signature + [parent, ...interfaces].map((each) => each.signature).join('');
      current = classes.get(name) ?? {
        name,
        access: access | (KINDS[kind] ?? 0),
        parent: nameOf(parent),
        interfaces: interfaces.map(nameOf),
        members: [],
        nested: [],
      };
      if (signature || !classes.has(name)) current.signature = whole;
      classes.set(name, current);
    }
  }
}
