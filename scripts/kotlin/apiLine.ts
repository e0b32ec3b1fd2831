import { ACCESS, type Nullness } from './classFile';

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
export type Type = { descriptor: string; signature: string };
export const ANY: Type = { descriptor: 'Ljava/lang/Object;', signature: 'Ljava/lang/Object;' };
/** Type variables, each with the type that stands for it in a descriptor. */
export type Scope = ReadonlyMap<string, string>;

/** "android.view.View.OnClickListener" as "android/view/View$OnClickListener". */
export function internalName(name: string): string {
  const [, place = '', own = name] = /^((?:[a-z]\w*\.)*)(.+)$/.exec(name) ?? [];
  return `${place.replaceAll('.', '/') || 'java/lang/'}${own.replaceAll('.', '$')}`;
}

const MODIFIER =
  /^(public|protected|static|final|abstract|default|deprecated|synchronized|native|volatile|transient|strictfp)$/;

/** Reads one line of an API list word by word. */
export function readLine(line: string) {
  const tokens = line.match(/@?[\w$]+(?:\.[\w$]+)*|\.{3}|"(?:[^"\\]|\\.)*"|\S/g) ?? [];
  let at = 0;
  const peek = () => tokens[at];
  function next(): string {
    const token = tokens[at++];
    if (token === undefined) throw new Error(`Android's API list has a line of a new kind: ${line}`);
    return token;
  }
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
    while (MODIFIER.test(peek() ?? '')) found |= ACCESS[next() as keyof typeof ACCESS] ?? 0;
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
