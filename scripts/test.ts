// Every check of the project. `--postgres` runs the local backend's tests once more on a PostgreSQL server.
import { existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { join, relative } from 'node:path';
import { ensureChromium } from './lib/chromium';
import { buildWeb } from './lib/expo';
import { fail, ROOT, run } from './lib/run.mjs';

const REPORTS = join(ROOT, '.build/reports');
// Each worker has a database of its own, and in journeys a browser as well.
const unitWorkers = String(Math.max(1, Math.min(6, availableParallelism() - 2)));
const journeyWorkers = String(Math.max(1, Math.min(4, Math.floor(availableParallelism() / 2))));

const failedSteps: string[] = [];
const totals = { passed: 0, failed: 0 };
/** Said again at the end: by then the journeys have filled the log. */
const failedUnitTests: string[] = [];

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

function addToTotals(report: string) {
  if (!existsSync(report)) return;
  const results = JSON.parse(readFileSync(report, 'utf8'));
  totals.passed += results.stats?.expected ?? results.numPassedTests;
  totals.failed += results.stats?.unexpected ?? results.numFailedTests;
  for (const { name, assertionResults } of results.testResults ?? [])
    for (const { status, fullName, failureMessages } of assertionResults)
      if (status === 'failed')
        failedUnitTests.push(`${relative(ROOT, name)}: ${fullName}\n${failureMessages.join('\n')}`);
}

function unitTests(name: string, { paths = [] as string[], wrapper = [] as string[] } = {}) {
  const report = join(REPORTS, `${name}.json`);
  const reporters = ['--reporter=dot', '--reporter=json', `--outputFile.json=${report}`];
  return run([...wrapper, 'vitest', 'run', ...reporters, ...paths], {
    env: { TEST_WORKERS: unitWorkers },
  }).finally(() => addToTotals(report));
}

function journeys() {
  const report = join(REPORTS, 'journeys.json');
  return run(['tsx', 'scripts/e2e.ts', '--reporter=list,json'], {
    env: { TEST_WORKERS: journeyWorkers, PLAYWRIGHT_JSON_OUTPUT_FILE: report },
  }).finally(() => addToTotals(report));
}

rmSync(REPORTS, { recursive: true, force: true });
mkdirSync(REPORTS, { recursive: true });

await Promise.all([
  step('Types', () => script('types')),
  step('Lint', () => script('lint')),
  step('Dead code', () => script('dead-code')),
  step('Android', () => script('android')),
  step('Browser build', () => Promise.all([ensureChromium(), buildWeb()])),
]);
await step('Unit tests', () => unitTests('unit'));
if (process.argv.includes('--postgres')) {
  await step('Local backend on PostgreSQL', () =>
    unitTests('postgres', { paths: ['apps/local-backend'], wrapper: ['tsx', 'scripts/withPostgres.ts'] }),
  );
}
await step('Journeys', journeys);

for (const failure of failedUnitTests) console.error(`\n${failure}`);
console.log(`\n${totals.passed} passed, ${totals.failed} failed`);
if (failedSteps.length > 0) fail(`Failed: ${failedSteps.join(', ')}.`);
