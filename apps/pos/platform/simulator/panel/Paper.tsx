import { memo } from 'react';
import { TEXT_COLUMNS } from '@/printing/model/printers/escPos';
import { PAPER_DOTS } from '@/printing/model/receipt/receiptLayout';
import { decodeEscPos, type PrinterStep } from '../printers/decodeEscPos';
import type { Received } from '../printers/printerBench';
import { printerModels } from '../printers/printerModels';
import type { Bitmap } from '../printers/rasterBytes';

const LINE_DOTS = 30;
/** The print head lies this far behind the blade. */
const DOTS_BEFORE_CUT = 48;
const PIXELS_PER_DOT = 0.52;

export const PAPER_CSS = `
.simulator .roll { display: grid; justify-items: center; }
.simulator .roll canvas { padding: 0 12px; background: #fff; }
.simulator .roll canvas.cut { margin-bottom: 10px; padding-top: 12px; }
`;

function stepHeight(step: PrinterStep): number {
  if (step.type === 'dots') return step.bitmap.height;
  if (step.type === 'feed') return step.lines * LINE_DOTS;
  if (step.type === 'cut') return DOTS_BEFORE_CUT;
  return step.type === 'line' ? LINE_DOTS : 0;
}

function imageOf({ width, height, bits }: Bitmap): ImageData {
  const image = new ImageData(width, height);
  for (let dot = 0; dot < width * height; dot++) {
    if ((bits[dot >> 3] ?? 0) & (0x80 >> (dot % 8))) image.data[dot * 4 + 3] = 255;
  }
  return image;
}

function burn(canvas: HTMLCanvasElement | null, steps: PrinterStep[], columns: number) {
  const paper = canvas?.getContext('2d');
  if (!paper) return;
  const columnDots = paper.canvas.width / columns;
  paper.font = '20px monospace';
  let top = 0;
  for (const step of steps) {
    if (step.type === 'dots' && step.bitmap.height > 0) paper.putImageData(imageOf(step.bitmap), 0, top);
    if (step.type === 'line') {
      for (const [column, letter] of [...step.text].entries())
        paper.fillText(letter, column * columnDots, top + 22);
    }
    top += stepHeight(step);
  }
}

/** What one write put on the paper. A page wider than the paper loses its right side, as it would. */
export const Paper = memo(function Paper({ received }: { received: Received }) {
  const { width } = printerModels[received.printer];
  const steps = decodeEscPos(received.bytes);
  const height = steps.reduce((sum, step) => sum + stepHeight(step), 0);
  if (height === 0) return null;
  return (
    <canvas
      ref={(canvas) => burn(canvas, steps, TEXT_COLUMNS[width])}
      role="img"
      aria-label={steps.flatMap((step) => ('text' in step ? step.text : [])).join('\n') || 'Blank paper'}
      className={steps.some(({ type }) => type === 'cut') ? 'cut' : undefined}
      width={PAPER_DOTS[width]}
      height={height}
      style={{ width: PAPER_DOTS[width] * PIXELS_PER_DOT }}
    />
  );
});
