/*
 * Asks for the name of a new receipt style and reports typing, saving and closing to its parent,
 * which holds the name. While a save is running the name can't be edited.
 */
import { SettingsActionButton } from '@/ui/buttons/SettingsActionButton';
import { MAX_STYLE_NAME_LENGTH } from '../../model/receipt/receiptStyle';
import { NameInput } from '../controls/NameInput';
import { PrintingModal, PrintingModalPanel } from '../controls/PrintingModalPanel';
import { Hint } from '../controls/texts';

interface SaveStyleDialogProps {
  name: string;
  onNameChange(name: string): void;
  busy: boolean;
  onSave(): void;
  onClose(): void;
}

export function SaveStyleDialog({ name, onNameChange, busy, onSave, onClose }: SaveStyleDialogProps) {
  // Guards both ways to save, the keyboard's submit key and the button. Spaces alone count as
  // blank, but the text itself is left untrimmed.
  const isBlank = !name.trim();
  return (
    <PrintingModal busy={busy} onClose={onClose}>
      <PrintingModalPanel title="Save receipt style" busy={busy} onClose={onClose}>
        <Hint>Style name</Hint>
        <NameInput
          aria-label="Style name"
          maxLength={MAX_STYLE_NAME_LENGTH}
          editable={!busy}
          value={name}
          onChangeText={onNameChange}
          onSubmitEditing={() => isBlank || onSave()}
        />
        <SettingsActionButton label="Save style" busy={busy} disabled={isBlank} onPress={onSave} />
      </PrintingModalPanel>
    </PrintingModal>
  );
}
