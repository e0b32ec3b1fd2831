/*
 * Turns what the workspace is waiting for into a single toast with buttons. `usePrompt` picks it
 * from the store, the selected booking and the sync state, and `PromptToasts` disables its buttons
 * while the workspace is busy. Answers go back through workspace actions, and cancelling clears
 * the store field that raised the question.
 */
import { useStore } from '@/lib/useStore';
import type { Notice, NoticeAction } from '@/ui/notices/notice';
import { PosToastStack } from '@/ui/notices/PosToastStack';
import { dismissReservationSyncError } from '../../data/journal/journalRegistry';
import { continueConfirmation } from '../../data/workspace/bookingDetail';
import { askToDiscard, retrySync } from '../../data/workspace/syncActions';
import { confirmTableAssignment } from '../../data/workspace/tableAssignment';
import type { Workspace } from '../../data/workspace/workspace';
import { offerTexts, syncErrorTexts } from '../../model/workspace/promptTexts';
import { RESERVATIONS_HEADER_HEIGHT } from '../header/headerLook';
import { useReservationSync } from '../useReservations';
import { useSelectedBooking } from './useWorkspace';

/** Beneath the header, whose buttons stay in reach. */
const TOP = RESERVATIONS_HEADER_HEIGHT + 35;

/** Swiping a question away answers it with Cancel. */
function question(onCancel: () => void, answer: NoticeAction) {
  return {
    kind: 'info' as const,
    onDismiss: onCancel,
    actions: [{ label: 'Cancel', onPress: onCancel }, answer],
  };
}

/**
 * The order of the checks is the order of priority: a confirmation comes before an offered table,
 * and both come before a sync error. What is passed over stays where it is and shows once the
 * earlier one is answered.
 */
function usePrompt(workspace: Workspace): Notice | null {
  const { restaurantId, set } = workspace;
  const { confirmation, assignmentPrompt, selectingTable } = useStore(workspace.store);
  const booking = useSelectedBooking(workspace);
  const sync = useReservationSync(restaurantId);

  if (confirmation) {
    const { title, message } = confirmation;
    const answer = { label: 'Continue', onPress: () => continueConfirmation(workspace) };
    return { id: 1, title, message, ...question(() => set({ confirmation: null }), answer) };
  }
  // Without its booking the offer has no text to show, so it is skipped, though it stays in the
  // store, and a sync error may take its place.
  if (assignmentPrompt && booking) {
    const answer = { label: 'Assign table', onPress: () => confirmTableAssignment(workspace) };
    return {
      id: 2,
      ...offerTexts(assignmentPrompt, booking),
      ...question(() => set({ assignmentPrompt: null }), answer),
    };
  }
  // It would cover the tables that staff are choosing from.
  if (!sync.error || sync.errorDismissed || selectingTable) return null;
  // Swiping the error away only marks it as dismissed. It neither retries nor discards the
  // changes, which are left to the two buttons.
  return {
    id: 3,
    kind: 'error',
    ...syncErrorTexts(sync.error, sync.guestName),
    // A dismissal that fails is swallowed, as otherwise it would surface as an unhandled
    // rejection.
    onDismiss: () => dismissReservationSyncError(restaurantId).catch(() => {}),
    actions: [
      { label: 'Retry', onPress: () => retrySync(workspace) },
      { label: 'Discard changes', onPress: () => askToDiscard(workspace, sync.firstId) },
    ],
  };
}

/** The one thing that the workspace is waiting for staff to decide. */
export function PromptToasts({ workspace }: { workspace: Workspace }) {
  const busy = useStore(workspace.store, (state) => state.busy);
  const prompt = usePrompt(workspace);
  if (!prompt) return null;
  // Cancel is disabled along with the rest, so a question cannot be answered by button while an
  // earlier action is still running.
  const actions = prompt.actions?.map((action) => ({ ...action, disabled: busy }));
  return <PosToastStack notices={[{ ...prompt, actions }]} topOffset={TOP} />;
}
