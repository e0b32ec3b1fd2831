// The app with fast refresh, against a local backend of its own.
import { copyCanvasKit, expo, localSettings } from './lib/expo';
import { fail, run } from './lib/run.mjs';

const port = process.env.BACKEND_PORT ?? '4600';
const appPort = process.env.APP_PORT ?? '8081';
const origins = ['localhost', '127.0.0.1'].flatMap((host) => ['--origin', `http://${host}:${appPort}`]);

copyCanvasKit();
await Promise.race([
  run(['tsx', 'apps/local-backend/main.ts', '--port', port, ...origins, ...process.argv.slice(2)]),
  expo(['start', '--web', '--port', appPort], {
    env: localSettings(`http://127.0.0.1:${port}`),
    quiet: false,
  }),
]).catch(fail);
process.exit();
