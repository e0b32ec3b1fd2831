import { readFileSync } from 'node:fs';
import { posix, relative, sep } from 'node:path';
import { type Node, type Program, parseSync } from 'oxc-parser';
import { APP, appFiles } from '../lib/expo';

export interface Source {
  /** From the app's folder, with forward slashes. */
  path: string;
  text: string;
  program: Program;
}

export type Sources = Map<string, Source>;

export function parseSources(texts: Record<string, string>): Sources {
  return new Map(
    Object.entries(texts).map(([path, text]) => [
      path,
      { path, text, program: parseSync(path, text).program },
    ]),
  );
}

export function readAppSources(): Sources {
  const files = appFiles().filter((file) => /\.tsx?$/.test(file));
  return parseSources(
    Object.fromEntries(
      files.map((file) => [relative(APP, file).replaceAll(sep, '/'), readFileSync(file, 'utf8')]),
    ),
  );
}

/** The app path that an import names, without its ending; null for a package. */
export function importedPath(from: string, specifier: string): string | null {
  if (specifier.startsWith('@/')) return specifier.slice(2);
  return specifier.startsWith('.') ? posix.join(posix.dirname(from), specifier) : null;
}

export const runsOnAndroid = (path: string) => !/\.web\.tsx?$|^platform\/simulator\//.test(path);

export function finding({ path, text }: Source, node: Node, problem: string): string {
  return `${path}:${text.slice(0, node.start).split('\n').length} ${problem}`;
}

/** Visits every node with its ancestors, outermost first. */
export function walk(node: Node, visit: (node: Node, ancestors: Node[]) => void, ancestors: Node[] = []) {
  visit(node, ancestors);
  ancestors.push(node);
  for (const child of Object.values(node).flat()) {
    if (typeof child?.type === 'string') walk(child, visit, ancestors);
  }
  ancestors.pop();
}
