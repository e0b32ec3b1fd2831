import { useEffect, useMemo } from 'react';
import { useStore } from '@/lib/useStore';
import { openCheckouts } from '@/payments/data/openCheckouts';
import type { Notice } from '@/ui/notices/notice';
import { hasUpdate, isInstalling } from '../../data/updates/apkUpdates';
import { apkUpdates, scriptUpdates } from '../../data/updates/appUpdates';

/** Runs both kinds of update for the app's whole life. A pending package holds script updates back. */
export function useUpdates(safeToReload: boolean): void {
  const enabled = !useStore(apkUpdates.state, hasUpdate);
  useEffect(() => scriptUpdates.setConditions({ enabled, safeToReload }), [enabled, safeToReload]);
  useEffect(() => apkUpdates.start(), []);
  useEffect(() => scriptUpdates.start(), []);
}

interface Offer {
  id: number;
  failure: string;
  /** The title once "Refresh" has been pressed. */
  refreshing: string | false;
  source: { refresh(): void; reminder: { onDismiss(): void } };
}

function noticeOf({ id, failure, refreshing, source }: Offer): Notice {
  return {
    id,
    kind: failure ? 'error' : 'info',
    title: failure ? 'Could not refresh' : refreshing || 'New update available',
    message: failure || 'Refresh to install the update.',
    actions: [{ label: 'Refresh', onPress: source.refresh, disabled: Boolean(refreshing) }],
    onDismiss: source.reminder.onDismiss,
  };
}

/** The offer of a downloaded update, but not at a checkout. Packages take the even negative ids, scripts the odd ones. */
export function useUpdateNotice(): Notice | null {
  const apk = useStore(apkUpdates.state);
  const apkReminder = useStore(apkUpdates.reminder.state);
  const script = useStore(scriptUpdates.state);
  const scriptReminder = useStore(scriptUpdates.reminder.state);
  const isCheckoutOpen = useStore(openCheckouts) > 0;

  return useMemo(() => {
    if (isCheckoutOpen) return null;
    if (hasUpdate(apk)) {
      if (!apk.release || isInstalling(apk) || !apkReminder.visible) return null;
      const refreshing = apk.refreshRequested && 'Preparing to refresh';
      return noticeOf({
        id: -2 - 2 * apkReminder.generation,
        failure: apk.error,
        refreshing,
        source: apkUpdates,
      });
    }
    if (!script.pendingKey || !scriptReminder.visible) return null;
    return noticeOf({
      id: -1 - 2 * scriptReminder.generation,
      failure: script.reloadFailed ? 'Update ready. Try refreshing again.' : '',
      refreshing: script.refreshRequested && 'Refreshing…',
      source: scriptUpdates,
    });
  }, [apk, apkReminder, script, scriptReminder, isCheckoutOpen]);
}
