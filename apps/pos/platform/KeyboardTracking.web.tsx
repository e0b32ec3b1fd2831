import type { ReactElement } from 'react';

/** The library that follows a tablet's keyboard does nothing in a browser, so the start does not load it. */
export const KeyboardTracking = ({ children }: { children: ReactElement }) => children;
