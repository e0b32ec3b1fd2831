/*
 * Mounts whichever dialog the store asks for and routes its result back to the workspace. `dialog`
 * holds one name, so the menu, the auto-assignment, the date picker and the walk-in exclude one
 * another. The booking form hangs on a field of its own, `form`, and is opened and closed
 * independently of them.
 */
import { StyleSheet } from 'react-native';
import { deviceDateText } from '@/lib/dateText';
import { useStore } from '@/lib/useStore';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { DatePicker } from '@/ui/wheels/DatePicker';
import { dateOnWheels } from '@/ui/wheels/pickerDates';
import { saveForm, walkInSaved } from '../../data/workspace/newBookings';
import type { Workspace } from '../../data/workspace/workspace';
import { BookingForm } from '../booking-form/BookingForm';
import { WalkInBookingModal } from '../WalkInBookingModal';
import { AutoAssignModal } from './AutoAssignModal';
import { NewMenu } from './NewMenu';

export function WorkspaceDialogs({ workspace, roomId }: { workspace: Workspace; roomId: string }) {
  const { restaurantId, set } = workspace;
  const { dialog, form, service, cursorDate } = useStore(workspace.store);
  // Leaves `form` alone, so closing a dialog does not throw away a booking being filled in.
  const close = () => set({ dialog: null });

  function goTo(date: Date) {
    workspace.goToDate(deviceDateText(date));
    close();
  }

  // A closed dialog is unmounted, so the next opening starts afresh: the menu at its first
  // question, the auto-assignment at its first proposal with oversized parties not allowed. In the
  // booking form, `form` is spread first so that the props after it win over fields of the same
  // name.
  return (
    <>
      {dialog === 'new' && <NewMenu workspace={workspace} onClose={close} />}
      {dialog === 'auto-assign' && <AutoAssignModal workspace={workspace} roomId={roomId} onClose={close} />}
      {dialog === 'date' && (
        <PosModal visible onClose={close}>
          <PosModalPanel style={styles.datePicker}>
            <DatePicker value={dateOnWheels(cursorDate)} onSelectDate={goTo} onCancel={close} />
          </PosModalPanel>
        </PosModal>
      )}
      {dialog === 'walk-in' && (
        <WalkInBookingModal
          restaurantId={restaurantId}
          roomId={roomId}
          onSaved={(booking) => walkInSaved(workspace, booking)}
          onClose={close}
        />
      )}
      {form && (
        <BookingForm
          {...form}
          restaurantId={restaurantId}
          experiences={service.experiences}
          timezone={service.timezone}
          onSave={(draft) => saveForm(workspace, draft)}
          onClose={() => set({ form: null })}
        />
      )}
    </>
  );
}

const styles = StyleSheet.create({ datePicker: { width: 560, maxWidth: '100%' } });
