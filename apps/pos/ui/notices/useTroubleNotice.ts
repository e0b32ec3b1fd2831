import { errorMessage } from '@/lib/errors';
import { useVisibleEffect } from '../screens/screenEffects';
import { showNotices, withdraw } from './showNotices';

/** Tells staff of a trouble for as long as it lasts and they see the screen that has it. */
export function useTroubleNotice(title: string, trouble: unknown, fallback?: string): void {
  useVisibleEffect(() => {
    if (!trouble) return;
    showNotices([{ kind: 'error', lasting: true, title, message: errorMessage(trouble, fallback) }]);
    return () => withdraw(title);
  }, [title, trouble, fallback]);
}
