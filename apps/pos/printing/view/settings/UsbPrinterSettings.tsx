import { useEffect, useReducer, useRef, useState } from 'react';
import { useStore } from '@/lib/useStore';
import { useTill } from '@/session/view/useTill';
import { showFailure } from '@/ui/notices/showNotices';
import { useScreenRefreshActive } from '@/ui/screens/screenVisibility';
import { SettingsPage } from '@/ui/settings/SettingsPage';
import { Text } from '@/ui/Text';
import { usb } from '../../data/printers/nativePrinter';
import { createJobList } from '../../data/set-up/jobList';
import type { DocumentKind } from '../../model/documents/printDocument';
import { OperationsContext, useOperationGuard } from '../controls/operations';
import { PrinterDevices } from '../devices/PrinterDevices';
import { Diagnostics } from '../diagnostics/Diagnostics';
import { PrintJobs } from '../jobs/PrintJobs';
import { AutomaticPrinting } from './AutomaticPrinting';
import { PrintingSection } from './PrintingSection';
import { ReceiptLogo } from './ReceiptLogo';

/** The page's operations. Each may change the jobs, and none reports once the page has been left. */
function usePageOperations(reloadJobs: () => Promise<void>) {
  const isMounted = useRef(true);
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);
  return useOperationGuard(
    (error) => isMounted.current && showFailure('Printing', error, 'Printer operation failed'),
    () => reloadJobs().catch(() => undefined),
  );
}

/** Everything that a manager does with printers on this device. It is made afresh for each location. */
export function UsbPrinterSettings() {
  const restaurantId = useTill().restaurant.id;
  const isShown = useScreenRefreshActive();
  const [kind, setKind] = useState<DocumentKind>('kitchen');
  const [deviceChanges, countDeviceChange] = useReducer((count: number) => count + 1, 0);
  const [jobList] = useState(() => createJobList(restaurantId));
  const { jobs, ...automatic } = useStore(jobList.store);
  const operations = usePageOperations(jobList.reload);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a changed printer may have gained or lost the role
  useEffect(() => (isShown ? jobList.watch(kind) : undefined), [isShown, jobList, kind, deviceChanges]);

  return (
    <OperationsContext value={operations}>
      <SettingsPage>
        <PrintingSection
          title="Printer devices"
          description="Printer connections and paper settings are saved locally and backed up for this POS."
        >
          <PrinterDevices restaurantId={restaurantId} onChange={countDeviceChange} />
        </PrintingSection>
        {usb ? (
          <>
            <AutomaticPrinting
              {...automatic}
              kind={kind}
              onKindChange={setKind}
              save={jobList.saveAutomatic}
            />
            <ReceiptLogo restaurantId={restaurantId} />
            <Diagnostics kind={kind} loaded={automatic.loaded} />
          </>
        ) : (
          <PrintingSection title="Printer connection" description="Connect a receipt printer to this POS.">
            <Text>Install the Korvel build with USB printing to continue.</Text>
          </PrintingSection>
        )}
        <PrintJobs restaurantId={restaurantId} jobs={jobs} loaded={automatic.loaded} />
      </SettingsPage>
    </OperationsContext>
  );
}
