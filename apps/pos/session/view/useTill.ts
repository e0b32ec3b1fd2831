import { createContext, useContext } from 'react';
import type { Restaurant } from '../model/account';
import type { PosRegister, StaffMember } from '../model/register';

/** Where, at which register and by whom the work on screen is done. */
export interface Till {
  restaurant: Restaurant;
  register: PosRegister;
  staff: StaffMember;
  currency: string;
}

export const TillContext = createContext<Till | null>(null);

/** For the main screens and the staff overlays, which exist only while all of it is known. */
export function useTill(): Till {
  const till = useContext(TillContext);
  if (!till) throw new Error('useTill must be used while a staff member is active.');
  return till;
}
