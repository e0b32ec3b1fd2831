import type { NativeModuleName } from './nativeModules';
import { loadingProcess } from './testing/appProcess';

const { hardware } = loadingProcess();

export function optionalNativeModule<Module>(name: NativeModuleName): Module | null {
  return (hardware.nativeModules[name] as Module | undefined) ?? null;
}
