import { createContext } from 'react';

/** How far this window's content has slid up to clear the keyboard. What must stay in sight moves down by as much. */
export const LiftContext = createContext(0);
