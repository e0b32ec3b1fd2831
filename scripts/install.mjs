// Installs the locked packages unless they are there already. `npm start` and `npm test` begin with this.
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fail, ROOT, run } from './lib/run.mjs';

/** @param {string} folder */
function installedVersion(folder) {
  const manifest = join(ROOT, folder, 'package.json');
  return existsSync(manifest) ? JSON.parse(readFileSync(manifest, 'utf8')).version : null;
}

const { node } = process.versions;
const { engines } = JSON.parse(readFileSync(join(ROOT, 'package.json'), 'utf8'));
const oldestNode = engines.node.replace('>=', '');
if (node.localeCompare(oldestNode, 'en', { numeric: true }) < 0)
  fail(`Korvel needs Node ${oldestNode} or later. This is Node ${node}.`);

/** @type {Record<string, { version?: string, optional?: boolean, devOptional?: boolean, link?: boolean }>} */
const locked = JSON.parse(readFileSync(join(ROOT, 'package-lock.json'), 'utf8')).packages;
const isComplete = Object.entries(locked).every(
  ([folder, { version, optional, devOptional, link }]) =>
    !folder.includes('node_modules/') ||
    optional ||
    devOptional ||
    link ||
    installedVersion(folder) === version,
);

if (!isComplete) {
  console.log('Installing packages. This takes a few minutes the first time…');
  // One tool's own package asks for a newer Node, needlessly, and its warning would contradict the README.
  await run(['npm', 'ci', '--loglevel=error']).catch(fail);
}
