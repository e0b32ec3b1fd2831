import { type ReactNode, useMemo, useState } from 'react';
import { useAuth, useLocationCurrency } from './useAuth';
import { TillContext } from './useTill';

export function TillProvider({ children }: { children: ReactNode }) {
  const restaurant = useAuth((state) => state.selectedRestaurant);
  const register = useAuth((state) => state.activeRegister);
  const staff = useAuth((state) => state.activeStaff);
  const currency = useLocationCurrency();
  const current = useMemo(
    () => restaurant && register && staff && { restaurant, register, staff, currency },
    [restaurant, register, staff, currency],
  );
  // A layer that a screen has raised is drawn once more after a lock has removed the screen, so the last till stays.
  const [last, setLast] = useState(current);
  if (current && current !== last) setLast(current);
  return <TillContext value={current ?? last}>{children}</TillContext>;
}
