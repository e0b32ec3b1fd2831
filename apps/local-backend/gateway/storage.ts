import { randomUUID } from 'node:crypto';
import { mkdir, rename, rm, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { Hono } from 'hono';
import { fileWithin, pathBehind, sendFile } from './files';

const PUBLIC_OBJECTS = '/storage/v1/object/public/';

/** Public buckets, each a folder. The app only reads them; seeds and controls fill them. */
export function createStorage(folder: string) {
  return {
    async put(bucket: string, path: string, content: Uint8Array | string) {
      const file = fileWithin(folder, `${bucket}/${path}`);
      const draft = `${file}.${randomUUID()}`;
      await mkdir(dirname(file), { recursive: true });
      await writeFile(draft, content);
      await rename(draft, file);
    },

    remove: (bucket: string, path: string) => rm(fileWithin(folder, `${bucket}/${path}`), { force: true }),

    routes: new Hono().get(`${PUBLIC_OBJECTS}*`, (c) => {
      // Objects share the app's origin, so one that is opened as a page must not run scripts.
      c.header('Content-Security-Policy', 'sandbox');
      c.header('Cross-Origin-Resource-Policy', 'cross-origin');
      return sendFile(c, fileWithin(folder, pathBehind(c, PUBLIC_OBJECTS)));
    }),
  };
}

export type Storage = ReturnType<typeof createStorage>;
