import { ACCESS, type StubClass } from './classFile';

/** Whatever else a class may extend that is in no list is a class. */
const FOREIGN_INTERFACE = /^java\/lang\/(Runnable|Iterable|annotation\/Annotation)$|(Listener|Jar)$/;

const accessOf = (words: string) =>
  words.split(' ').reduce((access, word) => access | (ACCESS[word as keyof typeof ACCESS] ?? 0), 0);

/** Reads the list of public classes that React Native ships. It names types as class files do, without their arguments. */
export function readBinaryApiList(list: string, classes: Map<string, StubClass>): void {
  const added: StubClass[] = [];
  for (const line of list.split('\n')) {
    const [, words, name, parents] = /^(.*?)class (\S+)(?: : (.*))? \{$/.exec(line) ?? [];
    if (words && name) {
      const interfaces = parents?.split(', ') ?? [];
      const access = accessOf(words);
      added.push({ name, access, parent: 'java/lang/Object', interfaces, members: [], nested: [] });
    }
    const member = /^\t(.*?)(?:fun|field) (\S+) (\S+)$/.exec(line);
    if (member) {
      const [, modifiers = '', own = '', descriptor = ''] = member;
      added.at(-1)?.members.push({ name: own, access: accessOf(modifiers), descriptor });
    }
  }
  for (const each of added) if (!classes.has(each.name)) classes.set(each.name, each);

  const isInterface = (name: string) => {
    const known = classes.get(name);
    return known ? Boolean(known.access & ACCESS.interface) : FOREIGN_INTERFACE.test(name);
  };
  for (const each of added) {
    each.parent = each.interfaces.find((name) => !isInterface(name)) ?? each.parent;
    each.interfaces = each.interfaces.filter(isInterface);
    if (each.parent !== 'java/lang/Enum') continue;
    each.access |= ACCESS.enum;
    for (const member of each.members)
      if (member.descriptor === `L${each.name};`) member.access |= ACCESS.enum;
  }
}
