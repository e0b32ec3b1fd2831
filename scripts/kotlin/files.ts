import { readdirSync } from 'node:fs';
import { join } from 'node:path';

/** All files in a folder and its folders whose names end so. */
export const filesIn = (folder: string, ending: string): string[] =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((name) => name.endsWith(ending))
    .map((name) => join(folder, name));
