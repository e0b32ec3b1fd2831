import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { ROOT, run } from '../lib/run.mjs';
import { readApiList } from './apiList';
import { readBinaryApiList } from './binaryApiList';
import type { StubClass } from './classFile';
import type { Kotlin } from './compiler';
import { filesIn } from './files';
import { writeStubs } from './stubs';

const EXPO = join(ROOT, 'node_modules/expo-modules-core/android/src');
const REACT = join(ROOT, 'node_modules/react-native/ReactAndroid');
/** Other libraries, written by hand as far as Expo's core uses them. */
const SUPPORT = join(ROOT, 'scripts/kotlin/support');
/** Parts of Expo's core that are of no use to the app's modules and need more libraries. */
const LEFT_OUT = /kotlin\/(okhttp|devtools)\//;
/** Compiled from their source, since React Native's list of its classes leaves out type arguments. */
const REACT_SOURCES = [
  'ReactHost',
  'bridge/ReadableArray',
  'bridge/ReadableMap',
  'common/annotations/FrameworkAPI',
  'common/annotations/UnstableReactNativeAPI',
  'interfaces/TaskInterface',
  'interfaces/fabric/ReactSurface',
  'turbomodule/core/CallInvokerHolderImpl',
  'turbomodule/core/interfaces/CallInvokerHolder',
  'uimanager/IViewGroupManager',
  'uimanager/SimpleViewManager',
  'uimanager/ViewGroupManager',
  'uimanager/events/Event',
  'uimanager/events/EventCategoryDef',
  'uimanager/events/EventDispatcher',
].map((name) => join(REACT, `src/main/java/com/facebook/react/${name}.kt`));

/** What Expo's core still has in Java, as far as a module's definition needs it. */
const JAVA_SOURCES = ['arguments/ReadableArguments', 'interfaces/services/EventEmitter'].map((name) =>
  join(EXPO, `main/java/expo/modules/core/${name}.java`),
);

/** Changes with the packages and with what this folder makes of them. */
function versionOf(apiList: string): string {
  const hash = createHash('sha256').update(readFileSync(apiList));
  const packages = ['expo-modules-core', 'react-native'].map((name) =>
    join(ROOT, 'node_modules', name, 'package.json'),
  );
  for (const path of [...packages, ...filesIn(join(ROOT, 'scripts/kotlin'), '')].sort())
    if (/\.\w+$/.test(path)) hash.update(readFileSync(path));
  return hash.digest('hex').slice(0, 12);
}

/** Answers a classpath with Expo's own module language, compiled against the public API of Android and React Native. */
export async function expoCore(cache: string, kotlin: Kotlin, apiList: string): Promise<string[]> {
  const home = join(cache, `expo-${versionOf(apiList)}`);
  const folders = ['stubs', 'core'].map((name) => join(home, name));
  const libraries = ['kotlinx-coroutines-core-jvm', 'kotlin-reflect', 'kotlin-stdlib'].map(kotlin.library);
  if (existsSync(home)) return [...folders, ...libraries];

  console.log("Compiling Expo's module core…");
  for (const old of readdirSync(cache))
    if (old.startsWith('expo-')) rmSync(join(cache, old), { recursive: true });
  const unfinished = join(cache, 'expo-unfinished');
  const [stubs = '', core = ''] = ['stubs', 'core'].map((name) => join(unfinished, name));

  const classes = new Map<string, StubClass>();
  readApiList(readFileSync(apiList, 'utf8'), classes);
  readBinaryApiList(readFileSync(join(REACT, 'api/ReactAndroid.api'), 'utf8'), classes);
  for (const path of filesIn(SUPPORT, '.txt')) readApiList(readFileSync(path, 'utf8'), classes);
  writeStubs(classes, stubs);

  const javaRoot = join(EXPO, 'main/java');
  const sources = ['main/java', 'withoutCompose'].flatMap((name) => filesIn(join(EXPO, name), '.kt'));
  await kotlin.compile(
    [...sources.filter((path) => !LEFT_OUT.test(path)), ...REACT_SOURCES, ...filesIn(SUPPORT, '.kt')],
    core,
    [stubs, ...libraries],
    ['-nowarn', '-opt-in=kotlin.RequiresOptIn', `-Xjava-source-roots=${javaRoot}`],
  );
  const classpath = [core, stubs, ...libraries].join(delimiter);
  const options = ['-nowarn', '-proc:none', '-sourcepath', javaRoot, '-cp', classpath, '-d', core];
  await run(['javac', ...options, ...JAVA_SOURCES], { quiet: true });
  renameSync(unfinished, home);
  return [...folders, ...libraries];
}
