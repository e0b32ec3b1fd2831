import { createPrinterBench } from '@/platform/simulator/printers/printerBench';
import { createPrinterModule } from '@/platform/simulator/printers/printerModule';
import type { Hardware } from '@/platform/testing/appProcess';

const BLANK_PAGE_HEIGHT = 64;

/**
 * Gives a test device the simulated printers. Call it before `device.start`. Pages are not drawn under Node, but
 * their text is on the paper all the same.
 */
export function attachPrinters(device: Pick<Hardware, 'nativeModules'>) {
  const bench = createPrinterBench(undefined, 20);
  const android = { accepts: true, asked: [] as string[] };
  const module = createPrinterModule(bench, {
    async ask({ text }) {
      android.asked.push(text);
      return android.accepts;
    },
    rasterise: async (_html, width) => ({
      width,
      height: BLANK_PAGE_HEIGHT,
      bits: new Uint8Array((width / 8) * BLANK_PAGE_HEIGHT),
    }),
  });
  device.nativeModules.KorvelUsbPrinter = module;
  return { ...bench, module, android };
}
