import type { ScriptUpdateService } from './scriptUpdateService';
import { simulatedScriptUpdates } from './simulator/updates/scriptUpdates';

// The library says that it is enabled in a browser, but updates nothing there.
export const scriptUpdateService: ScriptUpdateService = simulatedScriptUpdates;
