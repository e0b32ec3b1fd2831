import type { NativeModuleName } from '../nativeModules';
import { simulatedCallerId } from './callerIdBox';
import { simulatedCustomerDisplay } from './customerDisplay';
import { printerModule } from './printers/browserPrinters';
import { simulatedUpdater } from './updates/apkUpdater';
import { hasUpdater } from './updates/updateControls';

/** What the browser build finds when it looks up a native module. */
export const simulatedModules: Partial<Record<NativeModuleName, object>> = {
  KorvelUsbPrinter: printerModule,
  KorvelCallerId: simulatedCallerId,
  KorvelCustomerDisplay: simulatedCustomerDisplay,
  KorvelUpdater: hasUpdater ? simulatedUpdater : undefined,
};
