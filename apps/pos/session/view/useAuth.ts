import { useStore } from '@/lib/useStore';
import { session } from '../data/sessionStore';
import type { AuthState } from '../model/authState';

/** The session, or with `select` one piece of it, so that only a change of that piece redraws. */
export function useAuth(): AuthState;
export function useAuth<Piece>(select: (state: AuthState) => Piece): Piece;
export function useAuth(select: (state: AuthState) => unknown = (state) => state) {
  return useStore(session, select);
}

export const useLocationCurrency = (): string => useAuth((state) => state.locationCurrency);
