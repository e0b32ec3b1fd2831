import { printReceiptCopy } from '@/printing/data/printDocuments';
import { reportTitle, type SavedReport } from '@/printing/model/reports/savedReport';
import { reportLines, zReportRows } from '@/printing/model/reports/zReportRows';

/** Prints an X or Z report. Printed again, it comes out marked as a copy. */
export function printZReport(restaurantId: string, report: SavedReport) {
  const rows = zReportRows(report);
  return printReceiptCopy({
    restaurantId,
    kind: 'receipt',
    printType: 'z-report',
    reference: `${reportTitle(report)} ${report.business_date}`,
    dedupKey: `z-report:${report.id}`,
    rows,
    lines: reportLines(rows),
  });
}
