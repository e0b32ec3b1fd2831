/*
 * Counts the app as in the background while the page is hidden or the simulator has sent it there.
 * A change of either reads both again, so neither overrules the other.
 */
import { createStore, type ReadableStore } from '@/lib/store';
import { isSentToBackground } from './simulator/tablet';

const read = () => (document.hidden || isSentToBackground.get() ? 'background' : 'active');
const state = createStore<string>(read());

document.addEventListener('visibilitychange', () => state.set(read()));
isSentToBackground.subscribe(() => state.set(read()));

export const appStateSource: ReadableStore<string> = state;
