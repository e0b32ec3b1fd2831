import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vitest/config';
import { BUNDLED_LIBRARIES, nativeLibraries } from './scripts/lib/nativeLibraries.ts';
import { UnitReporter } from './scripts/lib/unitReport.ts';

const folder = (path: string) => fileURLToPath(new URL(path, import.meta.url));

const isBenchmark = Boolean(process.env.BENCHMARKS);

export default defineConfig({
  plugins: [nativeLibraries()],
  resolve: {
    alias: [
      { find: /^@\//, replacement: folder('./apps/pos/') },
      { find: /^@local-backend\//, replacement: folder('./apps/local-backend/') },
      { find: /^react-native$/, replacement: 'react-native-web' },
      { find: /^@shopify\/react-native-skia$/, replacement: folder('./apps/pos/platform/testing/skia.ts') },
      {
        find: /^react-native-(svg|gesture-handler|safe-area-context|keyboard-controller)$/,
        replacement: 'react-native-$1/lib/module/index.js',
      },
    ],
    // A platform module is served by its Node twin where it has one, else by its browser twin.
    extensions: [
      '.node.ts',
      '.node.tsx',
      '.web.ts',
      '.web.tsx',
      '.web.js',
      '.ts',
      '.tsx',
      '.js',
      '.mjs',
      '.json',
    ],
  },
  define: { __DEV__: 'false' },
  test: {
    include: isBenchmark ? ['bench/*.bench.{ts,tsx}'] : ['{apps,scripts,simulation}/**/*.test.{ts,tsx}'],
    server: { deps: { inline: [BUNDLED_LIBRARIES] } },
    setupFiles: ['apps/pos/ui/testing/renderCounter.ts', 'apps/pos/ui/testing/browserGaps.ts'],
    ...(process.env.UNIT_REPORT && { reporters: ['dot', new UnitReporter(process.env.UNIT_REPORT)] }),
    maxWorkers: Number(process.env.TEST_WORKERS ?? 4),
    // The first test of a file also waits for its backend to start.
    testTimeout: isBenchmark ? 300_000 : 90_000,
    hookTimeout: 60_000,
    // On a busy machine what a test waits for can take a while.
    expect: { poll: { timeout: 10_000 } },
  },
});
