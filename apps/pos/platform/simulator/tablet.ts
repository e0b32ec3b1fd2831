import { createStore } from '@/lib/store';
import type { NativeModuleName } from '../nativeModules';
import { savedStore } from './savedStore';

export const isSentToBackground = createStore(false);
export const isNetworkCut = savedStore('network-cut', false);
/** Modules that this tablet's build lacks, from the next start on. */
export const missingModules = savedStore<NativeModuleName[]>('missing-modules', []);

export const tablet = {
  setBackground: isSentToBackground.set,
  setNetworkCut: isNetworkCut.set,
  setMissingModules: missingModules.set,
  pressBack: () =>
    void document.body.dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape', bubbles: true })),
  restart: () => location.reload(),
};
