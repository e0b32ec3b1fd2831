const path = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');

const packages = path.join(__dirname, '../../node_modules');
const config = getDefaultConfig(__dirname);
config.watchFolders = [packages];
config.resolver.nodeModulesPaths = [packages];

// Modules run at their first use, as in the app.
const transform = { experimentalImportSupport: true, inlineRequires: true };
Object.assign(config.transformer, { getTransformOptions: async () => ({ transform }) });

module.exports = config;
