import type { Node } from 'oxc-parser';
import { finding, importedPath, runsOnAndroid, type Source, type Sources, walk } from './sources';

type Layer = 'lib' | 'model' | 'platform' | 'backend' | 'data' | 'ui' | 'view';

const BELOW: Record<Layer, Layer[]> = {
  lib: [],
  model: ['lib'],
  platform: ['lib'],
  backend: ['lib', 'platform'],
  data: ['lib', 'model', 'platform', 'backend'],
  ui: ['lib', 'platform', 'backend'],
  view: ['lib', 'model', 'platform', 'backend', 'data', 'ui'],
};

/** Lowest first. A feature may be used by those after it. */
const FEATURES = [
  'menu',
  'tabs',
  'item-config',
  'printing',
  'payments',
  'transactions',
  'floor',
  'reservations',
  'delivery',
  'settings',
  'kitchen',
  'tables',
  'order',
];

/** Packages that draw; rules and data have no use for them. */
const VIEW_PACKAGES = /^(react$|react-native|phosphor-react-native|expo-(blur|linear-gradient))/;
/** Packages that behave differently in the browser, and so have a platform module in front of them. */
const PLATFORM_PACKAGES =
  /^(react-dom|react-native-(web|webview)$|@react-native-async-storage|expo-(sqlite|secure-store|updates|crypto))/;
const PLATFORM_NAMES = ['Platform', 'AppState', 'BackHandler', 'Alert', 'PermissionsAndroid'];

function layerOf(path: string): Layer {
  // Notices are plain records, which workers raise too.
  if (/^lib\/|^ui\/notices\/(notice|passiveNotice)(\.ts)?$/.test(path)) return 'lib';
  if (path.startsWith('platform/')) return 'platform';
  if (/^backend\/|^ui\/notices\/(?:showNotices|recurringProblems)(\.ts)?$/.test(path)) return 'backend';
  if (path.startsWith('ui/')) return 'ui';
  return (/\/(model|data)\//.exec(path)?.[1] as Layer | undefined) ?? 'view';
}

/** What every feature stands on comes before them all, and the sign-in and the shell after. */
function placeOf(path: string): number {
  if (/^(lib|platform|ui|types|backend|session)\//.test(path)) return -1;
  const place = FEATURES.indexOf(path.split('/')[0] ?? '');
  return place < 0 ? FEATURES.length : place;
}

function importProblem(from: string, specifier: string, typeOnly: boolean): string | null {
  const layer = layerOf(from);
  const target = importedPath(from, specifier);
  if (target === null) {
    if (layer !== 'platform' && PLATFORM_PACKAGES.test(specifier))
      return 'only platform/ may import this package';
    const drawsNothing = layer === 'model' || layer === 'data' || layer === 'backend';
    return drawsNothing && !typeOnly && VIEW_PACKAGES.test(specifier) ? `${layer} may not draw` : null;
  }
  if (target.startsWith('platform/simulator/') && runsOnAndroid(from))
    return 'the simulator is for the browser only';
  // The boot files start the app, and simulated modules implement interfaces that features define.
  if (/^platform\/(boot|simulator\/)/.test(from) || /\.(png|wav|svg|json|ttf)$/.test(target)) return null;
  const targetLayer = layerOf(target);
  if (targetLayer !== layer && !BELOW[layer].includes(targetLayer))
    return `${layer} may not import ${targetLayer}`;
  return placeOf(target) > placeOf(from) ? 'that feature stands above this one' : null;
}

function problemOf(path: string, node: Node): string | null {
  const outsidePlatform = !path.startsWith('platform/');
  if (node.type === 'ImportDeclaration') {
    const names = node.specifiers.map(({ local }) => local.name);
    const platformName =
      node.source.value === 'react-native' && names.find((name) => PLATFORM_NAMES.includes(name));
    if (outsidePlatform && platformName) return `only platform/ may use ${platformName}`;
    const problem = importProblem(path, node.source.value, node.importKind === 'type');
    return problem && `imports ${node.source.value}: ${problem}`;
  }
  if (node.type === 'ImportExpression' && node.source.type === 'Literal') {
    return importProblem(path, String(node.source.value), false);
  }
  if (node.type === 'CallExpression' && node.callee.type === 'Identifier' && node.callee.name === 'fetch') {
    return outsidePlatform ? 'calls fetch: use deviceFetch' : null;
  }
  return null;
}

function findingsOf(source: Source): string[] {
  const findings: string[] = [];
  if (/\.(web|android|native)\.tsx?$/.test(source.path) && !source.path.startsWith('platform/')) {
    findings.push(finding(source, source.program, 'twins belong in platform/'));
  }
  walk(source.program, (node) => {
    const problem = problemOf(source.path, node);
    if (problem) findings.push(finding(source, node, problem));
  });
  return findings;
}

/** Imports point down, among layers and among features, and only platform/ knows the platform. Cycles and barrel files are the linter's. */
export function checkLayers(sources: Sources): string[] {
  return [...sources.values()].flatMap(findingsOf);
}
