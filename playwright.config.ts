import { defineConfig } from '@playwright/test';
import { findChromium } from './scripts/lib/chromium';

export default defineConfig<{ blur: boolean }>({
  tsconfig: './tsconfig.json',
  fullyParallel: true,
  forbidOnly: Boolean(process.env.CI),
  workers: Number(process.env.TEST_WORKERS ?? 1),
  reporter: 'list',
  timeout: 300_000,
  expect: { timeout: 30_000 },
  use: {
    actionTimeout: 40_000,
    viewport: { width: 1280, height: 800 },
    hasTouch: true,
    locale: 'en-GB',
    timezoneId: 'Europe/London',
    launchOptions: {
      executablePath: findChromium(),
      // The floor plan needs WebGL also on machines without a graphics card.
      args: ['--enable-unsafe-swiftshader'],
    },
  },
  projects: [
    { name: 'journeys', testDir: 'e2e', testMatch: '**/*.journey.ts', use: { blur: false } },
    { name: 'benchmarks', testDir: 'bench', testMatch: '**/*.browser.bench.ts', timeout: 400_000 },
  ],
});
