import { useStore } from '@/lib/useStore';
import type { HandOff } from '../data/handOff';
import { selectedLocationId } from '../model/authState';
import { useAuth } from './useAuth';

/** The waiting request, if it was left at the selected location. Clear it once it has been acted on. */
export function useHandOff<Request>(handOff: HandOff<Request>) {
  const restaurantId = useAuth(selectedLocationId);
  return useStore(handOff, (request) => (request?.restaurantId === restaurantId ? request : null));
}
