import { BackHandler } from 'react-native';
import type { Unsubscribe } from '@/lib/listeners';

/** The newest handler is asked first; answering true keeps the press from the older ones. */
export function onBackPress(handler: () => boolean): Unsubscribe {
  const subscription = BackHandler.addEventListener('hardwareBackPress', handler);
  return () => subscription.remove();
}
