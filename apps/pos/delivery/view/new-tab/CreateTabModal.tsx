import { useRef, useState } from 'react';
import { useAuth } from '@/app/session/view/useAuth';
import { errorMessage } from '@/lib/errors';
import { PosActionMenuPanel } from '@/ui/modals/PosActionMenuPanel';
import { PosModal } from '@/ui/modals/PosModal';
import { PosToastStack } from '@/ui/notices/PosToastStack';
import { type DeliveryDetails, type NewOrderType, newOrderTypeLabels } from '../../model/tabTypes';

export interface CreateTabModalProps {
  restaurantId: string;
  currency: string;
  restaurantCountryCode?: string;
  onClose(): void;
  /** The modal waits for it, closes when it succeeds and shows its failure. */
  onCreate(orderType: NewOrderType, details?: DeliveryDetails): Promise<void>;
  /** The type of an open tab is being changed. */
  converting?: boolean;
  currentOrderType?: NewOrderType;
  /** Opens on these details, to edit them. */
  initialDeliveryDetails?: DeliveryDetails;
  savedFulfillmentDetails?: DeliveryDetails;
}

const PLAIN_TYPES = ['dine_in_full_service', 'dine_in', 'quick_tab', 'to_go'] as const;
const NEEDS_FLOOR: NewOrderType[] = ['dine_in_full_service', 'quick_tab'];

/** Where staff choose how an order is fulfilled. */
export function CreateTabModal({ onClose, onCreate, converting, currentOrderType }: CreateTabModalProps) {
  const hasFloor = useAuth((state) => state.reservationsEnabled);
  const [busyKey, setBusyKey] = useState<NewOrderType | null>(null);
  const [error, setError] = useState('');
  const isRunning = useRef(false);

  async function create(orderType: NewOrderType) {
    if (isRunning.current) return;
    isRunning.current = true;
    setError('');
    setBusyKey(orderType);
    try {
      await onCreate(orderType);
      onClose();
    } catch (failure) {
      setError(errorMessage(failure, 'The tab could not be opened.'));
    } finally {
      isRunning.current = false;
      setBusyKey(null);
    }
  }

  const options = PLAIN_TYPES.filter(
    (key) => key !== currentOrderType && (hasFloor || !NEEDS_FLOOR.includes(key)),
  ).map((key) => ({
    key,
    label: key === 'dine_in' && !hasFloor ? 'Eat here' : newOrderTypeLabels[key],
    onPress: () => create(key),
  }));
  const title = converting ? 'Order type not changed' : 'Could not open tab';

  return (
    <PosModal visible onClose={onClose}>
      <PosActionMenuPanel
        title={converting ? 'Change order type' : undefined}
        options={options}
        busyKey={busyKey}
      />
      <PosToastStack notices={error ? [{ id: 1, kind: 'error', title, message: error }] : []} />
    </PosModal>
  );
}
