/*
 * Keeps an editing draft for each of the two receipt kinds: a design history, a style name and the
 * newest known version. One load of the printer's styles fills both drafts, and until then a blank
 * one is shown and edits do nothing. Edits, undo, renaming and the end of a save all go through
 * update, which replaces the draft of the shown kind and leaves the other alone.
 */
import { useEffect, useState } from 'react';
import { showFailure, showNotices } from '@/ui/notices/showNotices';
import { loadPrinterStyles, type PrinterStyles, saveReceiptDesign } from '../../data/settings/receiptStyles';
import type { DocumentKind } from '../../model/documents/printDocument';
import {
  applyDesign,
  type ReceiptDesignHistory,
  redoDesign,
  startHistory,
  undoDesign,
} from '../../model/receipt/designHistory';
import { defaultReceiptDesign, type ReceiptDesign } from '../../model/receipt/receiptDesign';
import type { ReceiptStyle } from '../../model/receipt/receiptStyle';

/** The style to start from, or none for a new one. */
export type EditRequest = { kind: DocumentKind; style?: ReceiptStyle };

type Draft = { history: ReceiptDesignHistory; name: string; newestVersion: number };

/**
 * Used before the load and, for both kinds, after a failed one. It is shared, so it must not be
 * changed in place.
 */
const BLANK: Draft = { history: startHistory(defaultReceiptDesign), name: '', newestVersion: 0 };

const SAVED_MESSAGES: Record<DocumentKind, string> = {
  kitchen: 'Saved for Ticket.',
  receipt: 'Saved for Customer copy.',
};

/** The kind that was not asked for starts from what the printer uses now. */
function firstDraft(kind: DocumentKind, shelves: PrinterStyles, request: EditRequest): Draft {
  const { styles, activeId } = shelves[kind];
  const isRequested = kind === request.kind;
  // For the requested kind the active style is passed over: a request without a style starts from
  // the default design.
  const style = isRequested ? request.style : styles.find(({ id }) => id === activeId);
  // The first style is taken as the newest, so the list must come newest first. With no styles the
  // version is 0 and the first proposed name is Style 1.
  return {
    history: startHistory(style?.design ?? defaultReceiptDesign),
    name: isRequested ? (style?.name ?? '') : '',
    newestVersion: styles[0]?.version ?? 0,
  };
}

/** The editor's two designs, each with its own history, and the changes to the one shown. */
export function useReceiptDesigns(restaurantId: string, printerId: string, request: EditRequest) {
  const [kind, showKind] = useState(request.kind);
  const [drafts, setDrafts] = useState<Record<DocumentKind, Draft> | null>(null);
  const { history, name, newestVersion } = drafts?.[kind] ?? BLANK;

  // A new request object loads again and replaces unsaved edits, so the caller must pass the same
  // object between renders.
  useEffect(() => {
    // Cleared on cleanup, so that a late answer for an earlier printer or request can't overwrite
    // the current drafts.
    let isCurrent = true;
    loadPrinterStyles(restaurantId, printerId).then(
      (shelves) => {
        if (!isCurrent) return;
        setDrafts({
          kitchen: firstDraft('kitchen', shelves, request),
          receipt: firstDraft('receipt', shelves, request),
        });
      },
      () => {
        if (!isCurrent) return;
        showFailure('Design could not load', 'Close and reopen the receipt editor.');
        setDrafts({ kitchen: BLANK, receipt: BLANK });
      },
    );
    return () => {
      isCurrent = false;
    };
  }, [restaurantId, printerId, request]);

  function update(changesOf: (draft: Draft) => Partial<Draft>) {
    // Works from the latest state, so several edits made before the next render add up.
    setDrafts((all) => all && { ...all, [kind]: { ...all[kind], ...changesOf(all[kind]) } });
  }
  const step = (move: (from: ReceiptDesignHistory) => ReceiptDesignHistory) =>
    update((draft) => ({ history: move(draft.history) }));

  // If storing fails, the error goes to the caller and the draft keeps its name. On success the
  // history stays, so undo still works, and the returned version counts towards the next proposed
  // name.
  async function save() {
    const { version } = await saveReceiptDesign(restaurantId, kind, history.present, name, printerId);
    update(() => ({ name: '', newestVersion: version }));
    showNotices([{ kind: 'success', title: 'Style saved', message: SAVED_MESSAGES[kind] }]);
  }

  return {
    loaded: drafts !== null,
    kind,
    showKind,
    history,
    change: (fields: Partial<ReceiptDesign>) =>
      step((from) => applyDesign(from, { ...from.present, ...fields })),
    applyPreset: (preset: ReceiptDesign) => step((from) => applyDesign(from, preset)),
    undo: () => step(undoDesign),
    redo: () => step(redoDesign),
    name,
    setName: (typed: string) => update(() => ({ name: typed })),
    // Keeps a name that isn't blank, trimmed. Otherwise a newest version of 3 proposes Style 4.
    proposeName: () => update(() => ({ name: name.trim() || `Style ${newestVersion + 1}` })),
    save,
  };
}

export type ReceiptDesigns = ReturnType<typeof useReceiptDesigns>;
