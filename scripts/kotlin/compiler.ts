import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { ROOT, run } from '../lib/run.mjs';
import { download } from './download';

/** The version that React Native builds with: a newer one may accept what a tablet's build refuses. */
function kotlinVersion(): string {
  const versions = readFileSync(join(ROOT, 'node_modules/react-native/gradle/libs.versions.toml'), 'utf8');
  const version = /^kotlin = "(.+)"$/m.exec(versions)?.[1];
  if (!version) throw new Error('React Native no longer says which Kotlin it builds with.');
  return version;
}

export type Kotlin = {
  /** The path of a library that comes with the compiler. */
  library(name: string): string;
  compile(sources: string[], target: string, classpath: string[], options?: string[]): Promise<void>;
};

/** Fetched on first use into `cache`, since it is too large to be installed for all who start the app. */
export async function kotlinCompiler(cache: string): Promise<Kotlin> {
  const version = kotlinVersion();
  const home = join(cache, `compiler-${version}`);
  if (!existsSync(home)) {
    await download(`the Kotlin compiler ${version}`, cache, async (folder) => {
      await run(['npm', 'pack', '--silent', `kotlin-compiler@${version}`], { cwd: folder, quiet: true });
      await run(['tar', 'xzf', readdirSync(folder)[0] ?? ''], { cwd: folder, quiet: true });
      renameSync(join(folder, 'package'), home);
    });
  }
  const library = (name: string) => join(home, 'lib', `${name}.jar`);

  return {
    library,
    async compile(sources, target, classpath, options = []) {
      rmSync(target, { recursive: true, force: true });
      mkdirSync(target, { recursive: true });
      // Started as its own launcher does, but without the JVM's slower optimisations.
      const java = ['java', '-XX:TieredStopAtLevel=1', '-XX:+UseSerialGC', '-XX:ReservedCodeCacheSize=240m'];
      const preloader = ['-cp', library('kotlin-preloader'), 'org.jetbrains.kotlin.preloading.Preloader'];
      const compiler = ['-cp', library('kotlin-compiler'), 'org.jetbrains.kotlin.cli.jvm.K2JVMCompiler'];
      const settings = [
        '-kotlin-home',
        home,
        '-jvm-target',
        '17',
        '-cp',
        classpath.join(delimiter),
        ...options,
      ];
      await run([...java, ...preloader, ...compiler, ...settings, '-d', target, ...sources], { quiet: true });
    },
  };
}
