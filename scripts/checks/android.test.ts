import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { APP } from '../lib/expo';
import { ROOT, run } from '../lib/run.mjs';
import { checkBundle, checkModule, checkNativeProject } from './android';

const BYTECODE = Buffer.from('c61fbc03c103191f62000000', 'hex');
const APP_SOURCE = '/apps/pos/app/App.tsx';

it.each([
  [BYTECODE, '/node_modules/library/index.web.ts', []],
  [BYTECODE, '/apps/pos/platform/simulator/tablet.ts', [expect.stringContaining('simulator/tablet.ts')]],
  [Buffer.from('var __BUNDLE_START_TIME__'), '/apps/pos/index.ts', ['The bundle is not Hermes bytecode.']],
])('judges a bundle by what it is made of (%#)', (bundle, source, findings) => {
  expect(checkBundle(bundle, [APP_SOURCE, source])).toEqual(findings);
});

it('notices another package name, the test key, a blocked permission and a scan that would need the location', () => {
  const manifest = `<uses-permission android:name="android.permission.INTERNET" tools:node="remove"/>
    <uses-permission android:name="android.permission.BLUETOOTH_SCAN"/>`;
  expect(checkNativeProject(manifest, "applicationId 'com.example'", '')).toEqual(
    expect.arrayContaining([
      'The package is not com.korvel.',
      'The test key signs releases.',
      'A connection that was lost unnoticed is used for ever.',
      'The app hangs after a fatal error.',
      'The manifest lacks INTERNET.',
      'The manifest lacks BLUETOOTH_SCAN with neverForLocation.',
    ]),
  );
});

it("notices when Expo's plugin would refuse the module, also after an upgrade", () => {
  const demand = `requireNotNull(versionName) { "'android.defaultConfig.versionName' is not defined" }`;
  const plugin = `if (!expoModulesExtension.canBePublished) return\n${demand}`;
  const refusal = [expect.stringContaining('versionName')];
  expect(checkModule('namespace "com.korvel.device"', plugin)).toEqual(refusal);
  expect(checkModule('canBePublished false', plugin)).toEqual([]);
  expect(checkModule('canBePublished false', demand)).toEqual(refusal);
});

it("refuses a browser global under the Android sources' compiler settings", async () => {
  mkdirSync(join(ROOT, '.build'), { recursive: true });
  const folder = mkdtempSync(join(ROOT, '.build/planted-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, 'planted.ts'), "import 'react-native';\nexport const title = document.title;");
  writeFileSync(
    join(folder, 'tsconfig.json'),
    JSON.stringify({ extends: join(APP, 'tsconfig.json'), include: ['planted.ts'] }),
  );
  await expect(run(['tsc', '-p', folder], { quiet: true })).rejects.toThrow("Cannot find name 'document'");
});
