import type { Node } from 'oxc-parser';
import { finding, runsOnAndroid, type Source, type Sources, walk } from './sources';

const HERMES_INTL = ['Collator', 'DateTimeFormat', 'NumberFormat', 'getCanonicalLocales'];
/** The types admit these for the sake of `findLast`, which comes in the same library. */
const COPYING_METHODS = ['toSorted', 'toReversed', 'toSpliced', 'with'];
/** These hand their props to Android as they are, and it knows no `aria-` names. */
const BARE_VIEWS = /^(\w*ScrollView|FlatList|SectionList|ActivityIndicator|Svg|WebView)$/;

function hermesProblem(node: Node): string | null {
  if (node.type !== 'MemberExpression' || node.computed) return null;
  const { name } = node.property;
  if (node.object.type === 'Identifier' && node.object.name === 'Intl' && !HERMES_INTL.includes(name))
    return `Hermes has no Intl.${name}`;
  if (COPYING_METHODS.includes(name)) return `Hermes may lack ${name}: change a copy of the array`;
  if (name === 'localeCompare')
    return 'localeCompare is slow on Hermes: use compareText, compareAlphabetical or compareNatural';
  return null;
}

/** Whether the element, or a style that it names from its own file, sets `pointerEvents`. */
function setsPointerEvents({ start, end }: Node, text: string): boolean {
  const element = text.slice(start, end);
  const styleNames = [...element.matchAll(/styles\.(\w+)/g)].map(([, name]) => name);
  return (
    /pointerEvents|layout\.decoration/.test(element) ||
    styleNames.some((name) => new RegExp(`\\b${name}: \\{[^}]*pointerEvents`).test(text))
  );
}

function elementProblem(node: Node, { path, text }: Source): string | null {
  if (node.type !== 'JSXOpeningElement' || node.name.type !== 'JSXIdentifier') return null;
  if (node.name.name === 'TouchableOpacity' && path !== 'ui/buttons/Touchable.tsx')
    return 'TouchableOpacity drops its role on Android: use Touchable';
  if (node.name.name === 'TextInput' && path !== 'ui/inputs/TextField.tsx')
    return 'A large system font makes TextInput outgrow its room: use TextField';
  if (/^(Text|Label|Image)$/.test(node.name.name) && setsPointerEvents(node, text))
    return `${node.name.name} ignores pointerEvents on Android: put it in a View`;
  const hasLabel = node.attributes.some((it) => it.type === 'JSXAttribute' && it.name.name === 'aria-label');
  return hasLabel && BARE_VIEWS.test(node.name.name)
    ? `${node.name.name} drops aria-label on Android: use accessibilityLabel`
    : null;
}

function styleProblem(node: Node): string | null {
  if (node.type !== 'ObjectExpression') return null;
  const names = node.properties.map(
    (it) => it.type === 'Property' && it.key.type === 'Identifier' && it.key.name,
  );
  return names.includes('fontStyle') || names.includes('fontWeight')
    ? 'Android answers a font style or weight with the system face: choose one of `fonts`'
    : null;
}

function findingsOf(source: Source): string[] {
  const findings: string[] = [];
  walk(source.program, (node) => {
    const problem = hermesProblem(node) ?? elementProblem(node, source) ?? styleProblem(node);
    if (problem) findings.push(finding(source, node, problem));
  });
  return findings;
}

/** Code that works in the browser, and so passes the journeys, but is wrong on Android. */
export function checkTabletFaults(sources: Sources): string[] {
  return [...sources.values()].filter(({ path }) => runsOnAndroid(path)).flatMap(findingsOf);
}
