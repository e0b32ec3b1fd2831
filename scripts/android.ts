// What can be known of the Android app without a device: it compiles to bytecode, and its project generates.
import { cpSync, mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { checkBundle, checkModule, checkNativeProject } from './checks/android';
import { filesIn } from './kotlin/files';
import { APP, expo, localSettings } from './lib/expo';
import { fail, ROOT } from './lib/run.mjs';

const BUNDLE = join(ROOT, '.build/android-bundle');
const PROJECT = join(ROOT, '.build/android-project');
const MODULE_PLUGIN = join(ROOT, 'node_modules/expo-modules-core/expo-module-gradle-plugin/src/main');
const read = (...path: string[]) => readFileSync(join(...path), 'utf8');

async function bundleFindings() {
  await expo(['export', '--platform', 'android', '--source-maps', '--output-dir', BUNDLE], {
    env: localSettings('https://backend.invalid'),
  });
  const folder = join(BUNDLE, '_expo/static/js/android');
  const name = readdirSync(folder).find((file) => !file.endsWith('.map')) ?? '';
  return checkBundle(readFileSync(join(folder, name)), JSON.parse(read(folder, `${name}.map`)).sources);
}

/** Generated from a copy of the app's configuration, since generating rewrites the package file. */
async function projectFindings() {
  rmSync(PROJECT, { recursive: true, force: true });
  mkdirSync(PROJECT, { recursive: true });
  for (const file of ['app.json', 'package.json', 'androidPlugin.cjs', 'assets'])
    cpSync(join(APP, file), join(PROJECT, file), { recursive: true });
  await expo(['prebuild', '--platform', 'android', '--no-install'], { cwd: PROJECT, env: { CI: '1' } });
  return checkNativeProject(
    read(PROJECT, 'android/app/src/main/AndroidManifest.xml'),
    read(PROJECT, 'android/app/build.gradle'),
    read(PROJECT, 'android/app/src/main/java/com/korvel/MainApplication.kt'),
  );
}

const moduleFindings = async () =>
  checkModule(
    read(APP, 'modules/korvel/android/build.gradle'),
    filesIn(MODULE_PLUGIN, '.kt')
      .map((path) => read(path))
      .join('\n'),
  );

const findings =
  (await Promise.all([bundleFindings(), projectFindings(), moduleFindings()]).catch(fail)) ?? [];
if (findings.flat().length > 0) fail(findings.flat().join('\n'));
console.log(
  'The Android bundle compiles to Hermes bytecode and holds no browser or test code. The generated project has ' +
    'the package name, the permissions and the landscape lock. Nothing was built with Gradle or run.',
);
