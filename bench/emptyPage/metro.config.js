const path = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');
const app = require('../../apps/pos/metro.config.cjs');

const packages = path.join(__dirname, '../../node_modules');
const config = getDefaultConfig(__dirname);
config.watchFolders = [packages];
config.resolver.nodeModulesPaths = [packages];
config.transformer.getTransformOptions = app.transformer.getTransformOptions;

module.exports = config;
