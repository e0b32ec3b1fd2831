/*
 * Asks for the name under which a printer is saved. The field starts from the proposed name, and
 * the draft lives in this panel until the arrow button or the keyboard's submit key hands it to
 * `save` together with the unchanged profile. While an operation runs, the field and the button
 * are locked and the arrow gives way to a spinner.
 */
import { ArrowRightIcon } from 'phosphor-react-native/src/icons/ArrowRight';
import { useState } from 'react';
import { View } from 'react-native';
import { GlassButton } from '@/ui/buttons/GlassButton';
import { TinySpinner } from '@/ui/buttons/TinySpinner';
import { layout } from '@/ui/layout';
import { useTheme } from '@/ui/theme/useTheme';
import { MAX_NAME_LENGTH } from '../../data/printers/savedPrinterStore';
import { listStyles, PrinterTile } from '../controls/lists';
import { NameInput } from '../controls/NameInput';
import { useOperations } from '../controls/operations';
import { PrintingModalPanel } from '../controls/PrintingModalPanel';
import { DISABLED } from '../controls/printingTheme';
import type { NamedProfile } from './usePrinterDevices';

interface NamingPanelProps extends NamedProfile {
  save(named: NamedProfile): Promise<void>;
  onCancel(): void;
}

export function NamingPanel({ name: proposed, profile, save, onCancel }: NamingPanelProps) {
  const { busy, run } = useOperations();
  const ink = useTheme().colors.onPrimaryButton;
  // The proposal is read on the first render only; a later change of the `name` prop leaves the
  // draft as it is.
  const [name, setName] = useState(proposed);
  const isBlank = !name.trim();
  // The keyboard's submit key does not heed the button's `disabled`, so blankness is tested here
  // too: '   ' trims to '' and nothing runs. The trim serves the test alone; the name goes on as
  // typed, outer spaces included.
  const submit = () => isBlank || run(() => save({ name, profile }));

  return (
    <PrintingModalPanel
      title="Name printer"
      closeLabel="Cancel renaming printer"
      maxWidth={420}
      busy={busy}
      onClose={onCancel}
    >
      <View style={[layout.row, listStyles.stack]}>
        <PrinterTile />
        <NameInput
          aria-label="Name printer"
          maxLength={MAX_NAME_LENGTH}
          editable={!busy}
          value={name}
          onChangeText={setName}
          onSubmitEditing={submit}
          containerStyle={layout.fill}
        />
        <View style={isBlank && DISABLED}>
          <GlassButton
            aria-label="Save printer name"
            width={45}
            height={45}
            borderRadius={11}
            disabled={busy || isBlank}
            onPress={submit}
          >
            {busy ? <TinySpinner color={ink} /> : <ArrowRightIcon size={18} color={ink} />}
          </GlassButton>
        </View>
      </View>
    </PrintingModalPanel>
  );
}
