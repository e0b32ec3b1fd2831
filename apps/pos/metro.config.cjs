const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);

// The browser's SQLite is WebAssembly.
config.resolver.assetExts.push('wasm');

// A module runs when it is first used, so the start pays for the PIN pad and not for every screen behind it.
// One that must run for its effect alone needs a bare `import './name'`.
config.transformer.getTransformOptions = async () => ({
  transform: { experimentalImportSupport: true, inlineRequires: true },
});

// Build settings are written into the cached modules, so other settings need another cache.
config.cacheVersion = Object.entries(process.env)
  .filter(([name]) => name.startsWith('EXPO_PUBLIC_'))
  .sort()
  .join();

module.exports = config;
