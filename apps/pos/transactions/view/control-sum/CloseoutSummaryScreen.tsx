import { useState } from 'react';
import { ActivityIndicator, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { PrintReceiptButton } from '@/payments/view/confirmation/PrintReceiptButton';
import { completeCloseoutReport } from '@/session/data/controlSums';
import { useAuth } from '@/session/view/useAuth';
import { PrimaryButton } from '@/ui/buttons/PrimaryButton';
import { layout } from '@/ui/layout';
import { useTroubleNotice } from '@/ui/notices/useTroubleNotice';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { useBackgroundRead } from '@/ui/useBackgroundRead';
import { useBusyAction } from '@/ui/useBusyAction';
import { printZReport } from '../../data/reports/printZReport';
import { loadCloseoutReport } from '../../data/reports/reportRequests';
import { ReportDetails } from '../reports/ReportDetails';
import { ReportScrollView } from '../reports/ReportScrollView';
import { CloseoutHeader } from './CloseoutHeader';

/** The last step of closing a register: the day's report, to read, print and acknowledge. */
export function CloseoutSummaryScreen() {
  const { colors } = useTheme();
  const styles = useStyles();
  const { restaurantId = '', id: registerId = '' } = useAuth((state) => state.activeRegister) ?? {};
  const [attempt, setAttempt] = useState(0);
  const { busy, run } = useBusyAction();
  const [unavailable, setUnavailable] = useState<unknown>(null);
  const [unconfirmed, setUnconfirmed] = useState<unknown>(null);
  useTroubleNotice(
    'Report unavailable',
    unavailable,
    'The closeout report could not be loaded. Please retry.',
  );
  useTroubleNotice('Closeout not confirmed', unconfirmed, 'The report could not be confirmed. Please retry.');
  const { value: report, failed } = useBackgroundRead({
    question: registerId ? [restaurantId, registerId, attempt] : null,
    read: (signal) => loadCloseoutReport(restaurantId, registerId, signal),
    onAnswer: () => setUnavailable(null),
    onFailure: setUnavailable,
  });

  if (!report) {
    return (
      <View style={[layout.fill, layout.centered]}>
        {failed ? (
          <View style={styles.retry}>
            <PrimaryButton
              label="Retry report"
              centered
              showArrow={false}
              onPress={() => setAttempt(attempt + 1)}
            />
          </View>
        ) : (
          <ActivityIndicator size="large" color={colors.loadingIndicator} />
        )}
      </View>
    );
  }

  return (
    <SafeAreaView style={layout.fill}>
      <View style={styles.column}>
        <CloseoutHeader report={report} />
        <ReportScrollView style={styles.card} contentContainerStyle={styles.report}>
          <ReportDetails report={report} />
        </ReportScrollView>
        <View style={styles.actions}>
          <PrintReceiptButton
            variant="ghost"
            ticket={false}
            label="Print Z-report"
            onPrint={() => printZReport(restaurantId, report)}
          />
          <PrimaryButton
            label="Done"
            disabled={busy}
            onPress={() => run(completeCloseoutReport, setUnconfirmed)}
          />
        </View>
      </View>
    </SafeAreaView>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  retry: { width: 200 },
  column: { flex: 1, width: '100%', maxWidth: 640, alignSelf: 'center', gap: 18, padding: 24 },
  card: {
    flex: 1,
    overflow: 'hidden',
    borderRadius: 14,
    borderWidth: 1,
    borderColor: colors.elevatedDivider,
    backgroundColor: colors.navigationSelectedBackground,
  },
  report: { padding: 16 },
  actions: { gap: 8, marginTop: -10 },
}));
