import { requireOptionalNativeModule } from 'expo';

export type NativeModuleName =
  'KorvelUsbPrinter' | 'KorvelUpdater' | 'KorvelCallerId' | 'KorvelCustomerDisplay';

/** Null when the build has no such module; the feature then says so or stays off. */
export function optionalNativeModule<Module>(name: NativeModuleName): Module | null {
  return requireOptionalNativeModule<Module>(name);
}
