import { buildWeb, WEB_BUILD } from './lib/expo';
import { fail, run } from './lib/run.mjs';

await buildWeb().catch(fail);
// The backend says what went wrong itself.
await run(['tsx', 'apps/local-backend/main.ts', '--web', WEB_BUILD, ...process.argv.slice(2)]).catch(() =>
  process.exit(1),
);
