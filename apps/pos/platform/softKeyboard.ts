import { Keyboard } from 'react-native';
import type { Unsubscribe } from '@/lib/listeners';

/** The on-screen keyboard. A browser has none that it tells of. */
export const softKeyboard = {
  isVisible: () => Keyboard.isVisible(),
  dismiss: () => Keyboard.dismiss(),
  subscribe(listener: () => void): Unsubscribe {
    const subscriptions = [
      Keyboard.addListener('keyboardDidShow', listener),
      Keyboard.addListener('keyboardDidHide', listener),
    ];
    return () => {
      for (const subscription of subscriptions) subscription.remove();
    };
  },
};
