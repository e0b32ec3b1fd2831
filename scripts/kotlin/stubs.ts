import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { ACCESS, classFile, type StubClass, type StubMember } from './classFile';

/** The JDK brings these itself. */
const IN_JDK = /^(java|javax|org\/(w3c|xml))\//;

const key = ({ name, descriptor }: StubMember) => name + descriptor.replace(/\).*/, '');

/** A class that need not be abstract has every method. The lists leave out those that they have named in its parent. */
function unlistedMethods(stub: StubClass, classes: ReadonlyMap<string, StubClass>): StubMember[] {
  if (stub.access & ACCESS.abstract) return [];
  const seen = new Set<string>();
  const missing: StubMember[] = [];
  for (let at: StubClass | undefined = stub; at; at = classes.get(at.parent)) {
    for (const member of at.members) {
      if (member.access & ACCESS.abstract && !seen.has(key(member)))
        missing.push({ ...member, access: member.access & ~ACCESS.abstract });
      seen.add(key(member));
    }
  }
  return missing;
}

/** What every class or enum has, listed or not. */
function impliedMethods({ name, access }: StubClass): StubMember[] {
  if (access & ACCESS.interface) return [];
  // For the classes that extend it. Compilers do not see it.
  const bareConstructor = { name: '<init>', access: ACCESS.public | ACCESS.synthetic, descriptor: '()V' };
  if (!(access & ACCESS.enum)) return [bareConstructor];
  const common = { access: ACCESS.public | ACCESS.static };
  return [
    { ...common, name: 'values', descriptor: `()[L${name};` },
    { ...common, name: 'valueOf', descriptor: `(Ljava/lang/String;)L${name};` },
  ];
}

export function writeStubs(classes: Map<string, StubClass>, target: string): void {
  // The only one without a parent.
  classes.delete('java/lang/Object');
  for (const { name } of classes.values()) {
    classes.get(name.slice(0, Math.max(0, name.lastIndexOf('$'))))?.nested.push(name);
  }
  for (const stub of classes.values()) {
    if (IN_JDK.test(stub.name)) continue;
    // Of two with one name and descriptor, the later counts.
    const members = [...impliedMethods(stub), ...unlistedMethods(stub, classes), ...stub.members];
    const unique = new Map(members.map((member) => [member.name + member.descriptor, member]));
    const path = join(target, `${stub.name}.class`);
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, classFile({ ...stub, members: [...unique.values()] }, classes));
  }
}
