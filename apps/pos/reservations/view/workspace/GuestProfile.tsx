/*
 * Shows the customer drawer for as long as the store holds a customer id. The id is the only
 * switch: without one nothing is drawn, and closing the drawer sets it back to null.
 */
import { useStore } from '@/lib/useStore';
import { changeGuestGroup, openGuestReservation } from '../../data/workspace/guestProfile';
import type { Workspace } from '../../data/workspace/workspace';
import { CustomerDetailsDrawer } from '../guest/CustomerDetailsDrawer';

export function GuestProfile({ workspace }: { workspace: Workspace }) {
  const customerId = useStore(workspace.store, (state) => state.customerId);
  if (!customerId) return null;
  return (
    <CustomerDetailsDrawer
      restaurantId={workspace.restaurantId}
      customerId={customerId}
      onClose={() => workspace.set({ customerId: null })}
      onGroupChange={(group) => changeGuestGroup(workspace, customerId, group)}
      onReservation={(reservation) => openGuestReservation(workspace, reservation)}
    />
  );
}
