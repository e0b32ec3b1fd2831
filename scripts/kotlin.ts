// Compiles the app's Android modules and runs their tests, with a JDK but without the Android SDK.
import { execFile, spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { delimiter, join, relative, sep } from 'node:path';
import { promisify } from 'node:util';
import { androidApiList } from './kotlin/androidApi';
import { kotlinCompiler } from './kotlin/compiler';
import { expoCore } from './kotlin/expoCore';
import { filesIn } from './kotlin/files';
import { fail, ROOT } from './lib/run.mjs';
import type { UnitReport } from './lib/unitReport';

const CACHE = join(ROOT, '.build/kotlin');
const MODULE = join(ROOT, 'apps/pos/modules/korvel/android');
/** Where Debian's junit4 puts them. */
const JUNIT = ['junit4', 'hamcrest-all'].map((name) => `/usr/share/java/${name}.jar`);

const call = promisify(execFile);

function missingTool(): string | undefined {
  const { stdout } = spawnSync('javac', ['-version'], { encoding: 'utf8' });
  if (Number(/^javac (\d+)/.exec(stdout)?.[1] ?? 0) < 17) return 'there is no JDK 17 or later';
  if (!JUNIT.every(existsSync)) return 'JUnit 4 is not installed';
  // Debian packs Android's API list with it.
  return spawnSync('xz', ['--version']).error && 'xz is not installed';
}

async function runTests(classes: string, classpath: string[]): Promise<UnitReport> {
  const names = filesIn(classes, 'Test.class').map((path) =>
    relative(classes, path).slice(0, -'.class'.length).replaceAll(sep, '.'),
  );
  const command = ['-cp', [classes, ...classpath].join(delimiter), 'org.junit.runner.JUnitCore', ...names];
  const { stdout } = await call('java', command, { cwd: MODULE }).catch((error) => error);
  const passed = /^OK \((\d+) test/m.exec(stdout);
  if (passed) return { passed: Number(passed[1]), failures: [] };
  const [, all = 0, failed = 0] = /^Tests run: (\d+), +Failures: (\d+)/m.exec(stdout) ?? [];
  const failures = stdout.split(/^\d+\) /m).slice(1);
  return { passed: Number(all) - Number(failed), failures: failures.length > 0 ? failures : [stdout] };
}

async function check() {
  mkdirSync(CACHE, { recursive: true });
  const kotlin = await kotlinCompiler(CACHE);
  const core = await expoCore(CACHE, kotlin, await androidApiList(CACHE));
  const libraries = [...core, ...['kotlin-test', 'kotlin-test-junit'].map(kotlin.library), ...JUNIT];
  const classes = join(CACHE, 'classes');
  await kotlin.compile([join(MODULE, 'src')], classes, libraries, ['-Werror']);
  const report = await runTests(classes, libraries);
  if (process.env.UNIT_REPORT) writeFileSync(process.env.UNIT_REPORT, JSON.stringify(report));
  if (report.failures.length > 0) throw new Error(report.failures.join('\n'));
  console.log(
    `The Android modules compile, and ${report.passed} tests of them pass. Nothing ran on a device.`,
  );
}

const reason = missingTool();
if (!reason) await check().catch(fail);
else if (process.env.CI) fail(`The Android modules cannot be checked, since ${reason}.`);
else console.log(`The Android modules were left out, since ${reason}.`);
