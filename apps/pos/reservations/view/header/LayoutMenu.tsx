/*
 * Offers four actions in a modal, each of which closes the menu first and then runs.
 */
import { Button, Modal } from '@/ui/inputs/FormControls';
import { goToToday } from '../../data/workspace/serviceSettings';
import { refreshNow } from '../../data/workspace/syncActions';
import type { Workspace } from '../../data/workspace/workspace';

interface LayoutMenuProps {
  workspace: Workspace;
  onEditLayout(): void;
  onClose(): void;
}

/** Opened by a long press on the "Layout" pill. */
export function LayoutMenu({ workspace, onEditLayout, onClose }: LayoutMenuProps) {
  // Builds a press handler around an action. The close is asked for first, so an action that opens
  // something of its own, such as the auto-assign dialog, does so after the menu has been told to
  // go.
  const closeThen = (action: () => void) => () => {
    onClose();
    action();
  };
  return (
    <Modal title="Layout" width={460} onClose={onClose}>
      <Button label="Edit layout" onPress={closeThen(onEditLayout)} />
      <Button
        label="Auto-assign tables"
        onPress={closeThen(() => workspace.set({ dialog: 'auto-assign' }))}
      />
      <Button label="Today" onPress={closeThen(() => goToToday(workspace))} />
      <Button label="Refresh" onPress={closeThen(() => refreshNow(workspace))} />
    </Modal>
  );
}
