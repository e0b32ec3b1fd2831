import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { chromium } from '@playwright/test';
import { run } from './run.mjs';

/** The first draws no browser window around the page. */
const PROGRAM_NAMES = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome'];

/** The browser named by `CHROMIUM_PATH`, else one on the path, else Playwright's own, if it was downloaded. */
export function findChromium(): string | undefined {
  const onPath = String(process.env.PATH)
    .split(delimiter)
    .flatMap((folder) => PROGRAM_NAMES.map((name) => join(folder, name)));
  return [process.env.CHROMIUM_PATH, ...onPath, chromium.executablePath()].find(
    (path) => path && existsSync(path),
  );
}

export async function ensureChromium(): Promise<void> {
  if (findChromium()) return;
  console.log('Installing Chromium…');
  await run(['playwright', 'install', 'chromium'], { quiet: true }).catch(async (error: unknown) => {
    // Where the download is out of reach, the system's packages may not be.
    if (process.getuid?.() !== 0) throw error;
    await run(['apt-get', 'update'], { quiet: true });
    await run(['apt-get', 'install', '-y', 'chromium-headless-shell', 'fonts-liberation'], { quiet: true });
  });
}
