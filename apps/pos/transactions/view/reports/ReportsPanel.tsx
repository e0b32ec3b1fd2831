/*
 * Offers a menu for closing the register or generating a report, and swaps it for the viewer once
 * a report exists. The desk object holds the report and the kind of work in progress, and its
 * store drives what the modal shows.
 */
import { useEffect, useState } from 'react';
import { useStore } from '@/lib/useStore';
import { session } from '@/session/data/sessionStore';
import { requestRegisterClose } from '@/session/data/staffLock';
import { PosActionMenuPanel } from '@/ui/modals/PosActionMenuPanel';
import { PosModal } from '@/ui/modals/PosModal';
import { SessionToastStack } from '@/ui/notices/SessionToastStack';
import { showNotices } from '@/ui/notices/showNotices';
import { createReportDesk } from '../../data/reports/reportDesk';
import { ReportViewer } from './ReportViewer';

interface ReportsPanelProps {
  restaurantId: string;
  /** While inactive it is only hidden, and keeps its report. */
  active: boolean;
  onBusyChange(busy: boolean): void;
  onClose(): void;
}

export function ReportsPanel({ restaurantId, active, onBusyChange, onClose }: ReportsPanelProps) {
  // Made once per mount, so showing another restaurant takes a remount, for example through a key.
  const [desk] = useState(() => createReportDesk(restaurantId));
  const { busyKind, report } = useStore(desk.store);
  // What `attend` returns becomes the effect's cleanup.
  useEffect(() => desk.attend(), [desk]);
  // Also reports on mount, and again whenever the callback's identity changes.
  useEffect(() => onBusyChange(busyKind !== null), [busyKind, onBusyChange]);

  // Refuses while work is in progress, reading the store directly to get the present value and not
  // the last rendered one. Clearing the report makes the next opening start at the menu.
  function close() {
    if (desk.store.get().busyKind) return;
    desk.clearReport();
    onClose();
  }

  function closeRegister() {
    const { activeRegister, registerStatus } = session.get();
    if (!activeRegister || registerStatus !== 'open') {
      showNotices([
        { kind: 'info', title: 'Register unavailable', message: 'There is no open register to close.' },
      ]);
      return;
    }
    close();
    requestRegisterClose();
  }

  // The keys `x` and `z` equal the kinds passed to `generate`, since the menu compares its keys
  // with `busyKind`.
  const options = [
    { key: 'close', label: 'Close register', onPress: closeRegister },
    { key: 'x', label: 'X-Day report', onPress: () => desk.generate('x') },
    { key: 'z', label: 'Z-day report', onPress: () => desk.generate('z') },
  ];
  return (
    <PosModal visible={active} onClose={close}>
      {report ? (
        <ReportViewer key={report.id} restaurantId={restaurantId} report={report} onClose={close} />
      ) : (
        <PosActionMenuPanel options={options} busyKey={busyKind} />
      )}
      <SessionToastStack />
    </PosModal>
  );
}
