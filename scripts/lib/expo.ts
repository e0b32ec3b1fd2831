import { createHash } from 'node:crypto';
import { cpSync, existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join, relative } from 'node:path';
import { ROOT, run } from './run.mjs';

export const APP = join(ROOT, 'apps/pos');
export const WEB_BUILD = join(ROOT, '.build/web');

/** Build settings for a local backend; "/" means the one that serves the page. */
export const localSettings = (origin = '/') => ({
  EXPO_PUBLIC_SUPABASE_URL: origin,
  EXPO_PUBLIC_SUPABASE_ANON_KEY: 'korvel-local-public-key',
  EXPO_PUBLIC_WEB_API_ORIGIN: origin,
});

export function expo(args: string[], { cwd = APP, env = {}, quiet = true } = {}): Promise<void> {
  return run(['expo', ...args], { cwd, quiet, env: { EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', ...env } });
}

/** Every file that can end up in a bundle. */
export function appFiles(folder = APP): string[] {
  return readdirSync(folder, { withFileTypes: true }).flatMap((entry) => {
    if (/^(\.|node_modules$|android$|testing$)|\.(test\.tsx?|node\.tsx?|tsbuildinfo)$/.test(entry.name))
      return [];
    const path = join(folder, entry.name);
    return entry.isDirectory() ? appFiles(path) : [path];
  });
}

/** The canvas engine is fetched from the site's root at run time. */
export function copyCanvasKit() {
  cpSync(
    join(ROOT, 'node_modules/canvaskit-wasm/bin/full/canvaskit.wasm'),
    join(APP, 'public/canvaskit.wasm'),
  );
}

/** Builds the browser app for a local backend, unless the last build was of the same sources. */
export async function buildWeb(): Promise<void> {
  copyCanvasKit();
  const hash = createHash('sha256');
  for (const file of [join(ROOT, 'package-lock.json'), ...appFiles()]) {
    hash.update(relative(ROOT, file)).update(readFileSync(file));
  }
  const stamp = hash.digest('hex');
  const stampFile = `${WEB_BUILD}.stamp`;
  if (existsSync(stampFile) && readFileSync(stampFile, 'utf8') === stamp) return;

  console.log('Building the app…');
  rmSync(stampFile, { force: true });
  await expo(['export', '--platform', 'web', '--output-dir', WEB_BUILD], { env: localSettings() });
  writeFileSync(stampFile, stamp);
}
