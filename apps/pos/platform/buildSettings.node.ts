/*
 * Fixes the process at import, but reads its settings at each call.
 */
import { loadingProcess } from './testing/appProcess';

const { hardware } = loadingProcess();

export const buildSettings = () => hardware.settings;
