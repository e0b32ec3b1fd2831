/*
 * Takes the state source from the loading process once, at import.
 */
import { loadingProcess } from './testing/appProcess';

export const appStateSource = loadingProcess().appState;
