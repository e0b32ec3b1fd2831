/** A Java class as far as compilers look at it. Types are named as in class files: "android/view/View$OnClickListener". */
export type StubClass = {
  name: string;
  access: number;
  /** The class and its parents with their type arguments, in the JVM's notation. */
  signature?: string;
  parent: string;
  interfaces: string[];
  members: StubMember[];
  /** The names of the classes in it. */
  nested: string[];
};

export type StubMember = {
  name: string;
  access: number;
  /** Starts with "(" for a method. */
  descriptor: string;
  signature?: string;
  /** What is known of the value's, and of each parameter's, being null. */
  nullness?: Nullness;
  parameters?: Nullness[];
  constant?: Constant;
  hasDefault?: boolean;
};

/** An int, a long or a text. */
export type Constant = number | bigint | string;

export type Nullness = 'NonNull' | 'Nullable' | undefined;

export const ACCESS = {
  public: 0x1,
  protected: 0x4,
  static: 0x8,
  final: 0x10,
  varargs: 0x80,
  interface: 0x200,
  abstract: 0x400,
  synthetic: 0x1000,
  annotation: 0x2000,
  enum: 0x4000,
  /** Not the JVM's, and left out of class files: an interface's method with a body. */
  default: 0x10000,
};

const JAVA_8 = 52;
const NO_VALUE = [0x01, 0xbf]; // aconst_null, athrow

const twoBytes = (value: number) => [(value >> 8) & 0xff, value & 0xff];
const fourBytes = (value: number) => [...twoBytes(value >>> 16), ...twoBytes(value)];
const listOf = (items: number[][]) => [...twoBytes(items.length), ...items.flat()];

function createPool() {
  const places = new Map<string, number>();
  const texts: string[] = [];
  const bytes: number[][] = [];
  let free = 1;

  /** The place of an entry, which is added unless it is there already. */
  function entry(key: string, content: () => number[], slots = 1): number[] {
    if (!places.has(key)) {
      bytes.push(content());
      places.set(key, free);
      free += slots;
    }
    return twoBytes(places.get(key) ?? 0);
  }
  const text = (value: string) =>
    entry(`text ${value}`, () => {
      texts.push(value);
      const encoded = Buffer.from(value);
      return [1, ...twoBytes(encoded.length), ...encoded];
    });
  const type = (name: string) => entry(`type ${name}`, () => [7, ...text(name)]);

  return {
    text,
    type,
    texts,
    constant(value: Constant) {
      if (typeof value === 'string') return entry(`string ${value}`, () => [8, ...text(value)]);
      if (typeof value === 'number') return entry(`int ${value}`, () => [3, ...fourBytes(value)]);
      const halves = [value >> 32n, value & 0xffffffffn].map(Number);
      return entry(`long ${value}`, () => [5, ...halves.flatMap(fourBytes)], 2);
    },
    bareConstructor: (name: string) =>
      entry(`constructor ${name}`, () => [
        10,
        ...type(name),
        ...entry('constructor', () => [12, ...text('<init>'), ...text('()V')]),
      ]),
    attribute: (name: string, content: number[]) => [...text(name), ...fourBytes(content.length), ...content],
    content: () => [...twoBytes(free), ...bytes.flat()],
  };
}

/** Each class around a nested one, too: "A$B$C" is in "A$B", which is in "A". */
function nestedNames(text: string): string[] {
  const found = text.match(/[\w/]+\$[\w$]+/g) ?? [];
  return found.flatMap((name) =>
    [...name.matchAll(/\$/g)]
      .slice(1)
      .map(({ index }) => name.slice(0, index))
      .concat(name),
  );
}

/** A class that compilers accept and that can be created, but whose methods fail when called. */
export function classFile(stub: StubClass, classes: ReadonlyMap<string, StubClass>): Uint8Array {
  const pool = createPool();
  const { attribute, text, type } = pool;

  const nullnessOf = (known: Nullness) =>
    listOf(known ? [[...text(`Landroidx/annotation/${known};`), ...twoBytes(0)]] : []);

  /** Stands for any default: compilers only look whether there is one. */
  function emptyValue(type: string) {
    if (type.startsWith('[')) return [0x5b, ...twoBytes(0)];
    return type.length > 1 ? [0x73, ...text('')] : [type.charCodeAt(0), ...pool.constant(0)];
  }

  function codeOf({ name }: StubMember) {
    const callsParent = [0x2a, 0xb7, ...pool.bareConstructor(stub.parent), 0xb1]; // aload_0, invokespecial, return
    const code = name === '<init>' ? callsParent : NO_VALUE;
    return [
      ...twoBytes(1),
      ...twoBytes(255),
      ...fourBytes(code.length),
      ...code,
      ...twoBytes(0),
      ...twoBytes(0),
    ];
  }

  function memberBytes(member: StubMember) {
    const { name, access, descriptor, signature, nullness, parameters, constant, hasDefault } = member;
    const isMethod = descriptor.startsWith('(');
    const attributes = [
      signature && attribute('Signature', text(signature)),
      nullness && attribute('RuntimeInvisibleAnnotations', nullnessOf(nullness)),
      parameters?.some(Boolean) &&
        attribute('RuntimeInvisibleParameterAnnotations', [
          parameters.length,
          ...parameters.flatMap(nullnessOf),
        ]),
      constant !== undefined && attribute('ConstantValue', pool.constant(constant)),
      hasDefault && attribute('AnnotationDefault', emptyValue(descriptor.replace(/.*\)/, ''))),
      isMethod && !(access & ACCESS.abstract) && attribute('Code', codeOf(member)),
    ].filter((each) => typeof each === 'object');
    return [...twoBytes(access), ...text(name), ...text(descriptor), ...listOf(attributes)];
  }

  const isMethod = ({ descriptor }: StubMember) => descriptor.startsWith('(');
  const head = [
    ...twoBytes((stub.access & ~(ACCESS.static | ACCESS.protected)) | ACCESS.public),
    ...type(stub.name),
    ...type(stub.parent),
    ...listOf(stub.interfaces.map(type)),
  ];
  const fields = listOf(stub.members.filter((member) => !isMethod(member)).map(memberBytes));
  const methods = listOf(stub.members.filter(isMethod).map(memberBytes));
  const signature = stub.signature ? [attribute('Signature', text(stub.signature))] : [];
  // Compilers learn only from this list which names are nested ones.
  const nested = [...new Set([...pool.texts, ...stub.nested].flatMap(nestedNames))].map((name) => {
    const cut = name.lastIndexOf('$');
    const access = classes.get(name)?.access ?? ACCESS.public | ACCESS.static;
    return [...type(name), ...type(name.slice(0, cut)), ...text(name.slice(cut + 1)), ...twoBytes(access)];
  });
  const attributes = listOf([...signature, attribute('InnerClasses', listOf(nested))]);
  const version = [...twoBytes(0), ...twoBytes(JAVA_8)];
  return Uint8Array.from([
    ...[0xca, 0xfe, 0xba, 0xbe, ...version, ...pool.content(), ...head, ...fields, ...methods, ...attributes],
  ]);
}
