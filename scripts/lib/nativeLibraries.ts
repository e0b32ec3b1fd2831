import { createRequire } from 'node:module';
import { transformWithOxc } from 'vite';
import type { Plugin } from 'vitest/config';

const require = createRequire(import.meta.url);

/** Published for a bundler, not for Node: the test runner has to compile these itself. */
export const BUNDLED_LIBRARIES =
  /node_modules\/(react-native-(?!web\/)[\w-]+|phosphor-react-native|expo-(blur|linear-gradient))\//;

const WITH_JSX = /node_modules\/(expo-[\w-]+|react-native-reanimated)\/.*\.js$/;
const WITH_REQUIRE = /\/(webUtils\.web|reanimatedWrapper)\.js$/;
const USES_WORKLETS = /from 'react-native-(reanimated|gesture-handler)'/;

/** Node's `require` would miss the browser twins, so these become imports. */
function hoistRequires(code: string): string {
  const imports: string[] = [];
  const body = code.replace(/require\('([^']+)'\)/g, (_, source: string) => {
    const name = `required${imports.length}`;
    imports.push(`import * as ${name} from '${source.replace('-web/dist/', '-web/dist/cjs/')}';`);
    return name;
  });
  return imports.join('') + body;
}

/** An animated style learns which values it depends on from the compiler. */
function compileWorklets(code: string, filename: string) {
  return require('@babel/core').transformAsync(code, {
    filename,
    configFile: false,
    babelrc: false,
    sourceMaps: true,
    parserOpts: { plugins: filename.endsWith('x') ? ['typescript', 'jsx'] : ['typescript'] },
    plugins: [['react-native-worklets/plugin', { omitNativeOnlyData: true }]],
  });
}

/** Does for component tests what the app's bundler does, so that they run the real animation and gesture code. */
export function nativeLibraries(): Plugin {
  return {
    name: 'native-libraries',
    enforce: 'pre',
    async transform(code, id) {
      if (WITH_REQUIRE.test(id)) return hoistRequires(code);
      if (WITH_JSX.test(id) && /<\/|\/>/.test(code)) return transformWithOxc(code, id, { lang: 'jsx' });
      if (/\/apps\/pos\/.*\.tsx?$/.test(id) && USES_WORKLETS.test(code)) return compileWorklets(code, id);
      return null;
    },
  };
}
