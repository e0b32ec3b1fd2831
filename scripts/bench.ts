// Runs the benchmarks, or those whose file name holds the argument, and prints each figure beside its budget.
import { existsSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { FIGURES_FILE, type Figure } from '../bench/support/figures';
import { ensureChromium } from './lib/chromium';
import { buildWeb } from './lib/expo';
import { ROOT, run } from './lib/run.mjs';

const files = readdirSync(join(ROOT, 'bench')).filter((name) => name.includes(process.argv[2] ?? ''));
const matching = (pattern: RegExp) =>
  files.filter((name) => pattern.test(name)).map((name) => `bench/${name}`);
const vitest = ['vitest', 'run', '--reporter=dot'];

async function measure(command: string[], paths: string[]) {
  if (paths.length === 0) return;
  // One at a time, so that no benchmark takes a core from another.
  await run([...command, ...paths], { env: { TEST_WORKERS: '1', BENCHMARKS: '1' }, quiet: true }).catch(
    (error: Error) => {
      console.error(error.message);
      process.exitCode = 1;
    },
  );
}

function tableRow({ area, name, measured, budget, unit }: Figure): string[] {
  const amount = (value: number) => `${Number(value.toPrecision(3))}${unit === 'count' ? '' : ` ${unit}`}`;
  if (budget === undefined) return [area, name, amount(measured), '', ''];
  return [area, name, amount(measured), amount(budget), measured <= budget ? 'met' : 'MISSED'];
}

function printTable(figures: Figure[]) {
  const rows = [['Area', 'Figure', 'Measured', 'Budget', ''], ...figures.map(tableRow)];
  const width = (column: number) => Math.max(...rows.map((row) => row[column]?.length ?? 0));
  for (const row of rows) console.log(row.map((cell, column) => cell.padEnd(width(column))).join('  '));
}

rmSync(FIGURES_FILE, { force: true });
const inBrowser = matching(/\.browser\.bench\.ts$/);
if (inBrowser.length > 0) await Promise.all([ensureChromium(), buildWeb()]);

console.log('Measuring…');
await measure(vitest, matching(/^[^.]+\.bench\.tsx?$/));
await measure(['tsx', 'scripts/withPostgres.ts', ...vitest], matching(/\.postgres\.bench\.ts$/));
await measure(['playwright', 'test', '--project=benchmarks'], inBrowser);

const lines = existsSync(FIGURES_FILE) ? readFileSync(FIGURES_FILE, 'utf8').trim().split('\n') : [];
printTable(lines.map((line): Figure => JSON.parse(line)).sort((a, b) => a.area.localeCompare(b.area)));
