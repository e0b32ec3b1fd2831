import { ensureChromium } from './lib/chromium';
import { buildWeb } from './lib/expo';
import { fail, run } from './lib/run.mjs';

await Promise.all([ensureChromium(), buildWeb()]).catch(fail);
await run(['playwright', 'test', '--project=journeys', ...process.argv.slice(2)]).catch(() =>
  process.exit(1),
);
