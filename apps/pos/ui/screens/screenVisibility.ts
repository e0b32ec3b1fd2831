import { createContext, useContext } from 'react';

export const ScreenVisibleContext = createContext(true);
export const ScreenRefreshActiveContext = createContext(true);

/** Whether the enclosing retained screen is the one shown; true outside any. */
export function useScreenVisible(): boolean {
  return useContext(ScreenVisibleContext);
}

/** Turns true just after the screen has been shown, so a switch paints before its loads begin. */
export function useScreenRefreshActive(): boolean {
  return useContext(ScreenRefreshActiveContext);
}
