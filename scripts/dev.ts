// The app with fast refresh, against a local backend of its own. It takes the options of `npm start`.
import { parseArgs } from 'node:util';
import { copyCanvasKit, expo, localSettings } from './lib/expo';
import { fail, run } from './lib/run.mjs';

const { port } = parseArgs({ strict: false, options: { port: { type: 'string', default: '4600' } } }).values;
const appPort = process.env.APP_PORT ?? '8081';
const origins = ['localhost', '127.0.0.1'].flatMap((host) => ['--origin', `http://${host}:${appPort}`]);

copyCanvasKit();
await Promise.race([
  run(['tsx', 'apps/local-backend/main.ts', ...origins, ...process.argv.slice(2)]),
  // Not with `--web`, which opens a browser, and ends where there is none.
  expo(['start', '--port', appPort], {
    env: localSettings(`http://127.0.0.1:${port}`),
    quiet: false,
  }),
]).catch(fail);
process.exit();
