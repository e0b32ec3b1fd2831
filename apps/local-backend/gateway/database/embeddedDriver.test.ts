/*
 * Checks that opening an existing database folder gives the query planner fresh statistics. The
 * folder is opened twice because the tidying runs on opening, and the first time the table does
 * not exist yet.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { openFolderDriver } from './embeddedDriver';

test('after a restart, a query for a few of many rows is planned as one', async () => {
  const parent = mkdtempSync(join(tmpdir(), 'korvel-embedded-'));
  onTestFinished(() => rmSync(parent, { recursive: true }));
  const folder = join(parent, 'database');
  const first = await openFolderDriver(folder);
  // The values are all different, so one row in 10,000 matches.
  await first.script('create table tickets as select n as party from generate_series(1, 10000) n');
  await first.close();

  const driver = await openFolderDriver(folder);
  const [row] = await driver.query('explain (format json) select from tickets where party = 7');
  await driver.close();
  expect(row).toMatchObject({ 'QUERY PLAN': [{ Plan: { 'Plan Rows': 1 } }] });
});
