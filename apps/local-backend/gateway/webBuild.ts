import { Hono } from 'hono';
import { fileWithin, pathBehind, sendFile } from './files';

/** The build puts a hash of the content into the names of scripts, fonts and pictures, so a copy never goes out of date. */
const NAMED_AFTER_CONTENT = /[.-][0-9a-f]{32}\.\w+$/;

/** Serves the app's browser build, cross-origin isolated because its SQLite needs shared memory. */
export function webBuildRoutes(folder: string) {
  return new Hono().get('*', (c) => {
    c.header('Cross-Origin-Opener-Policy', 'same-origin');
    c.header('Cross-Origin-Embedder-Policy', 'credentialless');
    const path = pathBehind(c, '/') || 'index.html';
    const caching = NAMED_AFTER_CONTENT.test(path) ? 'max-age=31536000, immutable' : undefined;
    return sendFile(c, fileWithin(folder, path), caching);
  });
}
