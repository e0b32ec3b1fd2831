import type { NativeModuleName } from '../nativeModules';

/** What the browser build finds when it looks up a native module. */
export const simulatedModules: Partial<Record<NativeModuleName, object>> = {};
