import { loadingProcess } from './testing/appProcess';
import { mapStorage } from './testing/mapStorage';

const process = loadingProcess();

export const secureStore = mapStorage(process, process.hardware.secureStore);
