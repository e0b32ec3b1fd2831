import type { NativeModuleName } from './nativeModules';
import { simulatedModules } from './simulator/modules';
import { missingModules } from './simulator/tablet';

export function optionalNativeModule<Module>(name: NativeModuleName): Module | null {
  if (missingModules.get().includes(name)) return null;
  return (simulatedModules[name] as Module | undefined) ?? null;
}
