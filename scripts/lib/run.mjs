// Plain JavaScript, because it runs before anything is installed.
import { spawn } from 'node:child_process';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const ROOT = fileURLToPath(new URL('../..', import.meta.url));

/**
 * Runs a command with the project's tools on its path; fails when the command does.
 * @param {string[]} command
 * @param {{ cwd?: string, env?: Record<string, string>, quiet?: boolean }} [options] quiet: print only on failure
 * @returns {Promise<void>}
 */
export function run([program = '', ...args], { cwd = ROOT, env = {}, quiet = false } = {}) {
  const PATH = `${join(ROOT, 'node_modules', '.bin')}${delimiter}${process.env.PATH}`;
  const child = spawn(program, args, {
    cwd,
    env: { ...process.env, PATH, ...env },
    stdio: quiet ? ['ignore', 'pipe', 'pipe'] : 'inherit',
    shell: process.platform === 'win32',
  });
  let output = '';
  for (const stream of [child.stdout, child.stderr]) {
    stream?.on('data', (chunk) => {
      output += chunk;
    });
  }
  const passOn = () => child.kill('SIGTERM');
  // Also when the script ends first, as when another of its commands fails.
  for (const event of ['SIGTERM', 'exit']) process.on(event, passOn);
  return new Promise((resolve, reject) => {
    child.on('error', reject);
    child.on('close', (code) => {
      for (const event of ['SIGTERM', 'exit']) process.off(event, passOn);
      if (code === 0) resolve();
      else reject(new Error(`${output}\`${[program, ...args].join(' ')}\` failed.`));
    });
  });
}

/**
 * Ends a script with the failure's sentence rather than a stack trace.
 * @param {unknown} error
 */
export function fail(error) {
  console.error(error instanceof Error ? error.message : error);
  process.exit(1);
}
