import { finding, importedPath, type Source, type Sources } from './sources';

const BROWSER_ENTRY = 'platform/boot.web.ts';
const SUFFIXES = ['.web.ts', '.web.tsx', '.ts', '.tsx'];

/** In the browser Skia breaks for good if it is imported before its engine has loaded. */
export function checkLazySkia(sources: Sources): string[] {
  const findings: string[] = [];
  const loadedAtStart = new Set<Source | undefined>([sources.get(BROWSER_ENTRY)]);
  for (const source of loadedAtStart) {
    for (const node of source?.program.body ?? []) {
      if (!source || node.type !== 'ImportDeclaration' || node.importKind === 'type') continue;
      if (node.source.value.startsWith('@shopify/react-native-skia')) {
        findings.push(
          finding(source, node, 'imports Skia at start-up: reach this file only through withSkia'),
        );
      }
      const path = importedPath(source.path, node.source.value);
      loadedAtStart.add(SUFFIXES.map((suffix) => sources.get(path + suffix)).find(Boolean));
    }
  }
  return findings;
}
