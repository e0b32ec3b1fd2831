import { loadingProcess } from './testing/appProcess';
import { mapStorage } from './testing/mapStorage';

const process = loadingProcess();

export const keyValue = mapStorage(process, process.hardware.keyValue);
