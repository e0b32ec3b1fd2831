import { type ReactNode, useMemo } from 'react';
import { useAuth, useLocationCurrency } from './useAuth';
import { TillContext } from './useTill';

/** Draws its children only while a staff member is active, and gives them `useTill`. */
export function TillProvider({ children }: { children?: ReactNode }) {
  const restaurant = useAuth((state) => state.selectedRestaurant);
  const register = useAuth((state) => state.activeRegister);
  const staff = useAuth((state) => state.activeStaff);
  const currency = useLocationCurrency();
  const till = useMemo(
    () => restaurant && register && staff && { restaurant, register, staff, currency },
    [restaurant, register, staff, currency],
  );
  return till && <TillContext value={till}>{children}</TillContext>;
}
