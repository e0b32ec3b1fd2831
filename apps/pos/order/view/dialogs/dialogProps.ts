import type { OrderDesk } from '../../data/desk/orderDesk';
import type { OrderDialogs } from './orderDialogs';

export interface DialogProps {
  desk: OrderDesk;
  dialogs: OrderDialogs;
  currency: string;
  onClose(): void;
}
