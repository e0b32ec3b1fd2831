import type { KitchenOrder } from '../../model/kitchenOrders';
import type { TicketSelection } from '../../model/ticketSelection';

export interface ControlsProps {
  /** Every ticket of the business day. */
  tickets: KitchenOrder[];
  selection: TicketSelection;
  onSelect(selection: TicketSelection): void;
}
