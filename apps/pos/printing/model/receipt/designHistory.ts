import { sameJson } from '@/lib/json';
import type { ReceiptDesign } from './receiptDesign';

export type ReceiptDesignHistory = {
  /** The oldest first. */
  past: ReceiptDesign[];
  present: ReceiptDesign;
  /** The next redo first. */
  future: ReceiptDesign[];
};

export const startHistory = (present: ReceiptDesign): ReceiptDesignHistory => ({
  past: [],
  present,
  future: [],
});

/** One undo step, unless nothing changes. A legacy text size goes, since it would hide the change. */
export function applyDesign(history: ReceiptDesignHistory, changed: ReceiptDesign): ReceiptDesignHistory {
  if (sameJson(changed, history.present)) return history;
  const { legacyTextSize: _, ...present } = changed;
  return { past: [...history.past, history.present], present, future: [] };
}

export function undoDesign(history: ReceiptDesignHistory): ReceiptDesignHistory {
  const { past, present, future } = history;
  const previous = past.at(-1);
  return previous ? { past: past.slice(0, -1), present: previous, future: [present, ...future] } : history;
}

export function redoDesign(history: ReceiptDesignHistory): ReceiptDesignHistory {
  const [next, ...future] = history.future;
  return next ? { past: [...history.past, history.present], present: next, future } : history;
}
