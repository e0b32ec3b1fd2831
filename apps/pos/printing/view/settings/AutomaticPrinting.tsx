/*
 * Lets the user choose a receipt type and switch its printing after payment on or off. It holds no
 * settings itself: the parent supplies the chosen type and its current value, and receives changes
 * through onKindChange and save.
 */
import { PillTabs } from '@/ui/tabs/PillTabs';
import type { DocumentKind } from '../../model/documents/printDocument';
import { FramedList, RowTitles } from '../controls/lists';
import { useOperations } from '../controls/operations';
import { SwitchRow } from '../controls/SwitchRow';
import { Hint } from '../controls/texts';
import { PrintingSection } from './PrintingSection';

const RECEIPT_TYPES = [
  { value: 'receipt', label: 'Customer copies' },
  { value: 'kitchen', label: 'Kitchen tickets' },
] as const;

interface AutomaticPrintingProps {
  kind: DocumentKind;
  onKindChange(kind: DocumentKind): void;
  loaded: boolean;
  hasPrinter: boolean;
  automatic: boolean;
  /**
   * Called with the kind on show and the wanted state, so the parent need not work out which type
   * was switched.
   */
  save(kind: DocumentKind, automatic: boolean): Promise<void>;
}

export function AutomaticPrinting({
  kind,
  onKindChange,
  loaded,
  hasPrinter,
  automatic,
  save,
}: AutomaticPrintingProps) {
  // The tabs lock while an operation is running, so the kind can't change under it. The switch
  // needs a printer but the tabs do not, so both types can be viewed without one.
  const { busy } = useOperations();
  return (
    <PrintingSection
      title="Automatic printing"
      description="Choose when this receipt type prints automatically."
    >
      <PillTabs
        glassTrack
        label="Receipt type"
        options={RECEIPT_TYPES}
        value={kind}
        onChange={onKindChange}
        disabled={busy || !loaded}
      />
      <FramedList>
        <SwitchRow
          label="Print automatically after payment"
          value={automatic}
          disabled={!loaded || !hasPrinter}
          save={(on) => save(kind, on)}
        >
          <RowTitles title="Print after payment" detail="Print automatically when checkout completes." />
        </SwitchRow>
      </FramedList>
      <Hint>
        Choose automatic kitchen tickets and customer copies for online orders in each printer’s settings.
        Keep Korvel open to print incoming orders.
      </Hint>
    </PrintingSection>
  );
}
