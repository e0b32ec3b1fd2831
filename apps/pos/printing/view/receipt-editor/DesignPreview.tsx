/*
 * Renders a sample receipt with the design being edited and shows it on a canvas with undo, redo
 * and two sets of tabs. The sample rows are built from the restaurant, the logo and the receipt
 * kind, then turned into markup with the present design and paper width, so a design change reruns
 * only the second step. Kind and history belong to the designs passed in, and the paper width is
 * kept here.
 */
import { useMemo, useState } from 'react';
import { useTill } from '@/session/view/useTill';
import { showFailure } from '@/ui/notices/showNotices';
import { PillTabs } from '@/ui/tabs/PillTabs';
import { useBackgroundRead } from '@/ui/useBackgroundRead';
import { receiptLogo } from '../../data/settings/receiptBranding';
import { applyReceiptLogo } from '../../model/documents/documentArtwork';
import { receiptHtml } from '../../model/receipt/receiptHtml';
import { PAPER_DOTS, type PaperWidth, paperWidthOptions } from '../../model/receipt/receiptLayout';
import { receiptSample, rowsWithoutJob } from '../../model/samples/receiptSample';
import { OverlayPill } from '../receipt-canvas/CanvasToolbar';
import { ReceiptCanvas } from '../receipt-canvas/ReceiptCanvas';
import type { ReceiptDesigns } from './useReceiptDesigns';

const SAMPLES = [
  { value: 'kitchen', label: 'Ticket' },
  { value: 'receipt', label: 'Customer copy' },
] as const;

interface DesignPreviewProps {
  designs: ReceiptDesigns;
  printerWidth: PaperWidth;
  disabled: boolean;
}

export function DesignPreview({ designs, printerWidth, disabled }: DesignPreviewProps) {
  const { id, name, friendlyId } = useTill().restaurant;
  const { kind, history } = designs;
  // The logo is null until the read succeeds, and the preview is built without waiting for it.
  const { value: logo = null } = useBackgroundRead({
    question: [id],
    read: () => receiptLogo(id),
    onFailure: () => showFailure('Logo could not load', 'Reopen the editor to try again.'),
  });
  // Starts at the printer's width and then changes only through the tabs, without touching the
  // printer's setting.
  const [paperWidth, setPaperWidth] = useState(printerWidth);

  // Kept apart from the markup, so that the sample's times stand still while it is edited.
  const rows = useMemo(
    () => rowsWithoutJob(applyReceiptLogo(receiptSample(id, name, kind === 'kitchen', friendlyId), logo)),
    [id, name, friendlyId, kind, logo],
  );
  const html = useMemo(
    () => receiptHtml(rows, { paperWidth, design: history.present }),
    [rows, paperWidth, history.present],
  );

  // Shared by both sets of tabs, which lock along with undo and redo, so the kind can't be
  // switched here while a save or test print runs.
  const tabs = { glassTrack: true, horizontalPadding: 16, disabled };
  return (
    <ReceiptCanvas
      html={html}
      paperWidth={PAPER_DOTS[paperWidth]}
      canUndo={!disabled && history.past.length > 0}
      canRedo={!disabled && history.future.length > 0}
      onUndo={designs.undo}
      onRedo={designs.redo}
      controls={
        <>
          <OverlayPill>
            <PillTabs
              {...tabs}
              label="Receipt sample"
              options={SAMPLES}
              value={kind}
              onChange={designs.showKind}
            />
          </OverlayPill>
          <OverlayPill>
            <PillTabs
              {...tabs}
              label="Preview paper width (printing uses the printer setting)"
              options={paperWidthOptions}
              value={paperWidth}
              onChange={setPaperWidth}
            />
          </OverlayPill>
        </>
      }
    />
  );
}
