import { useCallback, useEffect, useRef, useState } from 'react';
import payment11 from '@/assets/sounds/payment11.wav';
import { isAppActive, onAppStateChange } from '@/platform/appState';
import { loadSound } from '@/platform/audio';
import { createOrderSoundPool, type OrderSoundPool } from '../data/orders/orderSoundPool';

/** The sound of a new online order. Its players exist only in the foreground, and while there is a location. */
export function useOnlinePaymentSound(restaurantId: string | null) {
  const pool = useRef<OrderSoundPool | null>(null);
  const [error, setError] = useState('');

  useEffect(() => {
    const load = loadSound;
    if (!load || !restaurantId) return;
    const follow = (active: boolean) => {
      setError('');
      pool.current?.dispose();
      pool.current = active ? createOrderSoundPool(() => load(payment11), setError) : null;
    };
    follow(isAppActive());
    const unsubscribe = onAppStateChange(follow);
    return () => {
      unsubscribe();
      follow(false);
    };
  }, [restaurantId]);

  const play = useCallback(() => pool.current?.play(), []);
  return { play, error };
}
