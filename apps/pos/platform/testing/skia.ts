// What tests get for '@shopify/react-native-skia': the real engine, without the React renderer.
import { createRequire } from 'node:module';
import type { Skia as SkiaApi } from '@shopify/react-native-skia';
import type { CanvasKit } from 'canvaskit-wasm';

/**
 * An ES module has no require of its own, and the paths below are loaded through one.
 */
const require = createRequire(import.meta.url);
const types = require('@shopify/react-native-skia/lib/commonjs/skia/types');
const { JsiSkApi } = require('@shopify/react-native-skia/lib/commonjs/skia/web');
/**
 * The engine loads asynchronously. Awaiting it here holds back every importer until Skia can be
 * used synchronously.
 */
const engine: CanvasKit = await require('canvaskit-wasm/bin/full/canvaskit')();

export const Skia: typeof SkiaApi = JsiSkApi(engine);
export const { BlurStyle, ClipOp, PaintStyle, PathOp, PathVerb, StrokeCap, StrokeJoin, TileMode } = types;
