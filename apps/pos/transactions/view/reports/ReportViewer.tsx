/*
 * Shows one saved report in a modal panel, with a title row for printing and closing above the
 * scrolling details. Printing sends the report object itself to `printZReport`, independent of
 * what is drawn or scrolled into view. The surrounding modal has to come from the caller.
 */
import { StyleSheet, View } from 'react-native';
import { PrintReceiptButton } from '@/payments/view/confirmation/PrintReceiptButton';
import { reportTitle, type SavedReport } from '@/printing/model/reports/savedReport';
import { layout } from '@/ui/layout';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { Text } from '@/ui/Text';
import { printZReport } from '../../data/reports/printZReport';
import { TableButton } from '../controls/TableButton';
import { useTransactionStyles } from '../controls/transactionStyles';
import { ReportDetails } from './ReportDetails';
import { ReportScrollView } from './ReportScrollView';

interface ReportViewerProps {
  restaurantId: string;
  report: SavedReport;
  onClose(): void;
}

export function ReportViewer({ restaurantId, report, onClose }: ReportViewerProps) {
  const shared = useTransactionStyles();
  // Used for both the heading and the print button's label, so the two name the report alike.
  const title = reportTitle(report);
  return (
    <PosModalPanel style={styles.viewer}>
      <View style={[shared.titleRow, styles.inset]}>
        <Text role="heading" size={21} weight="semibold" style={layout.fill}>
          {`${title} · ${report.business_date}`}
        </Text>
        <PrintReceiptButton
          variant="icon"
          ticket={false}
          label={`Print ${title} for ${report.business_date}`}
          onPrint={() => printZReport(restaurantId, report)}
        />
        <TableButton title="Close" onPress={onClose} />
      </View>
      <ReportScrollView contentContainerStyle={styles.inset}>
        <ReportDetails report={report} />
      </ReportScrollView>
    </PosModalPanel>
  );
}

/**
 * The panel sets no horizontal padding. `inset` goes on the title row and on the scrolled content
 * instead, which lines them up while the scroll area keeps the panel's full width. `maxHeight`
 * makes a long report scroll beneath a title row that stays put.
 */
const styles = StyleSheet.create({
  viewer: { width: 640, maxWidth: '95%', maxHeight: '90%', gap: 12, paddingVertical: 24 },
  inset: { paddingHorizontal: 24 },
});
