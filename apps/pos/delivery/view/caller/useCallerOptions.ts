/*
 * Builds the menu shared by the floating card and the prompt, always starting with pickup and
 * delivery and ending with dismiss.
 */
import { useAuth } from '@/session/view/useAuth';
import type { ActionMenuOption } from '@/ui/modals/PosActionMenuPanel';
import type { CallerAction } from '../../model/caller';

interface CallerChoices {
  onChoose(action: CallerAction): void;
  onDismiss(): void;
  /** Given while the customer lookup stands failed. */
  onRetry?(): void;
  isLoadingReservation?: boolean;
}

export function useCallerOptions(choices: CallerChoices): ActionMenuOption[] {
  // The loading flag disables the order choices, pickup and delivery included, so no second choice
  // can overtake a reservation being read. Retry and dismiss do not take it, so staff can still
  // leave.
  const { onChoose, onDismiss, onRetry, isLoadingReservation: disabled } = choices;
  const takesReservations = useAuth((state) => state.reservationsEnabled);
  const choice = (key: CallerAction, label: string) => ({
    key,
    label,
    disabled,
    onPress: () => onChoose(key),
  });

  const options: ActionMenuOption[] = [choice('pickup', 'Pickup'), choice('delivery', 'Delivery')];
  // Reservations are offered only where the signed-in session has them enabled.
  if (takesReservations)
    options.push(choice('reservation', disabled ? 'Loading reservation…' : 'New reservation'));
  if (onRetry) options.push({ key: 'retry', label: 'Retry customer lookup', onPress: onRetry });
  return [...options, { key: 'dismiss', label: 'Dismiss', destructive: true, onPress: onDismiss }];
}
