import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { run } from '../lib/run.mjs';
import { download } from './download';

const PACKAGE = 'android-platform-frameworks-base';
const SOURCES = '/etc/apt/sources.list';

/** The system's own package sources, asked for source code. */
function writeSources(folder: string) {
  const parts = existsSync(`${SOURCES}.d`)
    ? readdirSync(`${SOURCES}.d`).map((name) => join(`${SOURCES}.d`, name))
    : [];
  for (const path of [SOURCES, ...parts].filter(
    (each) => /\.(list|sources)$/.test(each) && existsSync(each),
  )) {
    const text = readFileSync(path, 'utf8')
      .replace(/^Types:.*$/gm, 'Types: deb-src')
      .replace(/^deb /gm, 'deb-src ');
    writeFileSync(join(folder, basename(path)), text);
  }
}

/** Answers the path of Android's list of its public API, which Debian has among the sources of its Android packages. */
export async function androidApiList(cache: string): Promise<string> {
  const path = join(cache, 'android-api.txt');
  if (existsSync(path)) return path;
  await download("Android's API list", cache, async (folder) => {
    for (const part of ['sources', 'lists/partial', 'cache/archives/partial'])
      mkdirSync(join(folder, part), { recursive: true });
    writeSources(join(folder, 'sources'));
    const settings = {
      'Dir::Etc::SourceList': '/dev/null',
      'Dir::Etc::SourceParts': join(folder, 'sources'),
      'Dir::State::Lists': join(folder, 'lists'),
      'Dir::Cache': join(folder, 'cache'),
      'APT::Sandbox::User': 'root',
    };
    const apt = [
      'apt-get',
      '-qq',
      ...Object.entries(settings).flatMap(([name, value]) => ['-o', `${name}=${value}`]),
    ];
    const options = { cwd: folder, quiet: true };
    // Some of the sources may offer no source code.
    await run([...apt, 'update'], options).catch(() => undefined);
    await run([...apt, 'source', '--download-only', PACKAGE], options);
    const archive = readdirSync(folder).find((name) => name.includes('.orig.')) ?? '';
    await run(['tar', 'xf', archive, '--strip-components=1', 'api/current.txt'], options);
    renameSync(join(folder, 'current.txt'), path);
  });
  return path;
}
