import { Hono } from 'hono';
import { fileWithin, pathBehind, sendFile } from './files';

/** Serves the app's browser build, cross-origin isolated because its SQLite needs shared memory. */
export function webBuildRoutes(folder: string) {
  return new Hono().get('*', (c) => {
    c.header('Cross-Origin-Opener-Policy', 'same-origin');
    c.header('Cross-Origin-Embedder-Policy', 'credentialless');
    return sendFile(c, fileWithin(folder, pathBehind(c, '/') || 'index.html'));
  });
}
