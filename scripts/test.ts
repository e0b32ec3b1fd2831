// Every check of the project. `--postgres` runs the local backend's tests once more on a PostgreSQL server.
import { existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { join } from 'node:path';
import { ensureChromium } from './lib/chromium';
import { buildWeb } from './lib/expo';
import { fail, ROOT, run } from './lib/run.mjs';
import type { UnitReport } from './lib/unitReport';

const REPORTS = join(ROOT, '.build/reports');
// Each worker has a database of its own, and in journeys a browser as well.
const unitWorkers = String(Math.max(1, Math.min(6, availableParallelism() - 2)));
const journeyWorkers = String(Math.max(1, Math.min(4, Math.floor(availableParallelism() / 2))));

const failedSteps: string[] = [];
const totals = { passed: 0, failed: 0 };
/** Said again at the end: by then the journeys have filled the log. */
const unitFailures: string[] = [];

async function step(name: string, work: () => Promise<unknown>) {
  const start = Date.now();
  const outcome = await work().then(
    () => 'ok',
    (error: Error) => {
      console.error(error.message);
      failedSteps.push(name);
      return 'FAILED';
    },
  );
  console.log(`${name}: ${outcome} (${Math.round((Date.now() - start) / 1000)} s)`);
}

const script = (name: string) => run(['npm', 'run', '--silent', name], { quiet: true });

/** A run that could not begin or end has none, and fails by its exit code. */
function readReport(path: string) {
  return existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : null;
}

/** Runs tests that write a `UnitReport`, and counts them. */
async function unitTests(name: string, command: string[]) {
  const path = join(REPORTS, `${name}.json`);
  try {
    await run(command, { env: { TEST_WORKERS: unitWorkers, UNIT_REPORT: path } });
  } finally {
    const report: UnitReport | null = readReport(path);
    totals.passed += report?.passed ?? 0;
    totals.failed += report?.failures.length ?? 0;
    unitFailures.push(...(report?.failures ?? []));
  }
}

async function journeys() {
  const path = join(REPORTS, 'journeys.json');
  try {
    await run(['tsx', 'scripts/e2e.ts', '--reporter=list,json'], {
      env: { TEST_WORKERS: journeyWorkers, PLAYWRIGHT_JSON_OUTPUT_FILE: path },
    });
  } finally {
    const { stats } = readReport(path) ?? {};
    totals.passed += stats?.expected ?? 0;
    totals.failed += stats?.unexpected ?? 0;
  }
}

rmSync(REPORTS, { recursive: true, force: true });
mkdirSync(REPORTS, { recursive: true });

const android = Promise.all([
  step('Android', () => script('android')),
  step('Android modules', () => unitTests('kotlin', ['tsx', 'scripts/kotlin.ts'])),
]);
await Promise.all([
  step('Types', () => script('types')),
  step('Lint', () => script('lint')),
  step('Dead code', () => script('dead-code')),
  step('Browser build', () => Promise.all([ensureChromium(), buildWeb()])),
]);
// The Android steps take longer than these, and leave most cores to the tests.
await Promise.all([android, step('Unit tests', () => unitTests('unit', ['vitest', 'run']))]);
if (process.argv.includes('--postgres')) {
  await step('Local backend on PostgreSQL', () =>
    unitTests('postgres', ['tsx', 'scripts/withPostgres.ts', 'vitest', 'run', 'apps/local-backend']),
  );
}
await step('Journeys', journeys);

for (const failure of unitFailures) console.error(`\n${failure}`);
console.log(`\n${totals.passed} passed, ${totals.failed} failed`);
if (failedSteps.length > 0) fail(`Failed: ${failedSteps.join(', ')}.`);
