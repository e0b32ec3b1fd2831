import type { Unsubscribe } from '@/lib/listeners';
import type { CallerSimulation } from '../../model/caller';

/** Answers whether it took the call. */
type SimulationListener = (restaurantId: string, phone: string, simulation: CallerSimulation) => boolean;

const listeners = new Set<SimulationListener>();

export function subscribeCallerIdSimulation(listener: SimulationListener): Unsubscribe {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** Previews a call without a caller ID box. False when nobody is at work at that location to take it. */
export function simulateCallerId(
  restaurantId: string,
  phone: string,
  simulation: CallerSimulation = { customer: null },
): boolean {
  return [...listeners].map((listener) => listener(restaurantId, phone, simulation)).includes(true);
}
