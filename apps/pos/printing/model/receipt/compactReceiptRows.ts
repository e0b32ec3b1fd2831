import { MAX_TEXT_LENGTH, type ReceiptRow } from './receiptRow';

const DECORATIONS = [
  'right',
  'amounts',
  'icon',
  'imageUrl',
  'qrImage',
  'rule',
  'inverse',
  'boxStart',
  'boxEnd',
  'schedule',
  'paymentAmount',
  'center',
] as const;

function isPlainText(row: ReceiptRow | undefined): row is ReceiptRow & { text: string } {
  return (
    typeof row?.text === 'string' && !row.text.startsWith('NOTE') && !DECORATIONS.some((key) => row[key])
  );
}

function choicesAfter(rows: readonly ReceiptRow[], headingIndex: number): string[] {
  const heading = rows[headingIndex];
  if (!isPlainText(heading) || !heading.depth || !heading.bold) return [];
  const choices: string[] = [];
  for (;;) {
    const row = rows[headingIndex + choices.length + 1];
    if (!isPlainText(row) || row.depth !== heading.depth || row.bold || row.boldPrefix || row.groupStart)
      break;
    if (heading.text.length + choices.join(', ').length + row.text.length + 4 > MAX_TEXT_LENGTH) break;
    choices.push(row.text);
  }
  return choices;
}

/** Folds each group heading and the unpriced choices under it into one line: "Sauce: Mild, Garlic". */
export function compactReceiptRows(rows: readonly ReceiptRow[]): ReceiptRow[] {
  let foldedUpTo = -1;
  return rows.flatMap((row, index) => {
    if (index <= foldedUpTo) return [];
    const choices = choicesAfter(rows, index);
    if (choices.length === 0) return row;
    foldedUpTo = index + choices.length;
    const boldPrefix = `${row.text}:`;
    return { ...row, text: `${boldPrefix} ${choices.join(', ')}`, bold: false, boldPrefix, groupStart: true };
  });
}
