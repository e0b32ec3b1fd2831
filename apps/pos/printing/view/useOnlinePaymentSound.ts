import { useCallback, useEffect, useRef } from 'react';
import payment11 from '@/assets/sounds/payment11.wav';
import { isAppActive, onAppStateChange } from '@/platform/appState';
import { loadSound } from '@/platform/audio';
import { createOrderSoundPool, type OrderSoundPool } from '../data/orders/orderSoundPool';

/** Answers what plays the sound of a new online order. Its players exist only in the foreground, and while there is a location. */
export function useOnlinePaymentSound(restaurantId: string | null, onError: (problem: string) => void) {
  const pool = useRef<OrderSoundPool | null>(null);

  useEffect(() => {
    const load = loadSound;
    if (!load || !restaurantId) return;
    const follow = (active: boolean) => {
      pool.current?.dispose();
      pool.current = active ? createOrderSoundPool(() => load(payment11), onError) : null;
    };
    follow(isAppActive());
    const unsubscribe = onAppStateChange(follow);
    return () => {
      unsubscribe();
      follow(false);
    };
  }, [restaurantId, onError]);

  return useCallback(() => pool.current?.play(), []);
}
