/*
 * Builds the one set of printers that the page shares, as the module loads. The archive and the
 * native module work on the same bench, so whatever the app prints is also kept.
 */
import { savedStore } from '../savedStore';
import { askAsSystem } from '../systemPrompt';
import { keepPaper } from './paperArchive';
import { createPrinterBench } from './printerBench';
import { initialPrinterStates } from './printerModels';
import { createPrinterModule } from './printerModule';
import { rasterise } from './rasterise';

export const printerBench = createPrinterBench(savedStore('printers', initialPrinterStates()));
export const paperIsSaved = keepPaper(printerBench.received);
export const printerModule = createPrinterModule(printerBench, { ask: askAsSystem, rasterise });
