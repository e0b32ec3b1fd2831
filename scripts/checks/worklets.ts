import type { Node } from 'oxc-parser';
import { type AnyFunction, type Binding, calleeName, isFunction, resolveName } from './bindings';
import { finding, runsOnAndroid, type Source, type Sources, walk } from './sources';

/** Calls whose function arguments the compiler turns into worklets without a mark. */
const WORKLET_TAKERS =
  /^(useAnimated(Style|Props|Reaction|ScrollHandler)|useDerivedValue|useFrameCallback|with(Timing|Spring|Decay|Repeat)|runOnUI|scheduleOnUI)$/;
const GESTURE_CALLBACK = /^on(Begin|Start|Update|Change|End|Finalize|Touches(Down|Move|Up|Cancelled))$/;
/** The ways from a worklet back to the main thread. */
const THREAD_HOPS = ['scheduleOnRN', 'runOnJS'];
/** Hooks that hand out a main-thread function. */
const MAIN_THREAD_HOOKS = ['useState', 'useReducer', 'useEffectEvent'];

function isMarked(node: Node): boolean {
  const block = isFunction(node) ? node.body : node;
  if (block?.type !== 'BlockStatement' && block?.type !== 'Program') return false;
  return block.body.some((statement) => 'directive' in statement && statement.directive === 'worklet');
}

function isUiGestureCallback({ text }: Source, call: Node, outer: Node[]): boolean {
  if (!GESTURE_CALLBACK.test(calleeName(call) ?? '')) return false;
  const chainLength = outer.toReversed().findIndex(({ start }) => start !== call.start);
  const chain = outer[outer.length - chainLength] ?? call;
  const code = text.slice(chain.start, chain.end);
  return code.startsWith('Gesture.') && !code.includes('.runOnJS(true)');
}

function isWorklet(source: Source, node: Node, outer: Node[]): boolean {
  if (!isFunction(node)) return false;
  if (isMarked(node) || isMarked(source.program)) return true;
  // A scroll handler takes its callbacks inside an object.
  const at = outer.findLastIndex(({ type }) => type !== 'Property' && type !== 'ObjectExpression');
  const call = outer[at];
  if (!call) return false;
  return WORKLET_TAKERS.test(calleeName(call) ?? '') || isUiGestureCallback(source, call, outer.slice(0, at));
}

function isMainThreadFunction({ source, value }: Binding): boolean {
  if (!value) return false;
  if (MAIN_THREAD_HOOKS.includes(calleeName(value) ?? '')) return true;
  const isMemoised = value.type === 'CallExpression' && calleeName(value) === 'useCallback';
  const target = isMemoised ? value.arguments[0] : value;
  return !!target && isFunction(target) && !isMarked(target) && !isMarked(source.program);
}

/** The compiler hands a worklet what its body uses of the module, but not what the defaults of its parameters use. */
function unreachedDefaults(sources: Sources, source: Source, worklet: AnyFunction): string[] {
  const findings: string[] = [];
  for (const param of worklet.params) {
    if (param.type !== 'AssignmentPattern') continue;
    walk(param.right, (used) => {
      if (used.type === 'Identifier' && resolveName(sources, source, [source.program], used.name))
        findings.push(finding(source, used, `a worklet's parameter cannot have ${used.name} as its default`));
    });
  }
  return findings;
}

function findingsOf(sources: Sources, source: Source): string[] {
  const findings: string[] = [];
  walk(source.program, (node, ancestors) => {
    if (isFunction(node) && isWorklet(source, node, ancestors))
      findings.push(...unreachedDefaults(sources, source, node));
  });
  walk(source.program, (node, ancestors) => {
    if (node.type !== 'CallExpression' || THREAD_HOPS.includes(calleeName(node) ?? '')) return;
    const worklet = ancestors.findIndex((each, index) => isWorklet(source, each, ancestors.slice(0, index)));
    if (worklet < 0) return;
    // A function handed to `map` and its like is called too.
    for (const used of [node.callee, ...node.arguments]) {
      if (used.type !== 'Identifier') continue;
      const binding = resolveName(sources, source, ancestors, used.name);
      if (!binding || ancestors.indexOf(binding.scope) >= worklet) continue;
      const isCalled = used === node.callee || (binding.value !== null && isFunction(binding.value));
      if (isCalled && isMainThreadFunction(binding)) {
        findings.push(finding(source, used, `a worklet calls ${used.name}, which is not a worklet`));
      }
    }
  });
  return findings;
}

/** The browser runs worklets on its one thread and forgives this fault; a tablet crashes on it. */
export function checkWorklets(sources: Sources): string[] {
  return [...sources.values()]
    .filter(({ path }) => runsOnAndroid(path))
    .flatMap((source) => findingsOf(sources, source));
}
