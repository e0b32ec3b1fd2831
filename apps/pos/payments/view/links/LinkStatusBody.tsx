/*
 * Shows how a pending payment link stands, with what staff can still do about it. Everything that
 * changes comes from one progress value in the session's store, so an update there redraws title,
 * icon, problems, buttons and steps together. The buttons only call the session, which does the
 * work and reports back through that store. Once the link is paid, resending and changing the
 * method are no longer offered, but a confirmation error can still appear with its own retry.
 */
import { CheckCircleIcon } from 'phosphor-react-native/src/icons/CheckCircle';
import { ReceiptIcon } from 'phosphor-react-native/src/icons/Receipt';
import { XCircleIcon } from 'phosphor-react-native/src/icons/XCircle';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { ConfigurationModalHeader } from '@/item-config/view/ConfigurationModalHeader';
import { useStore } from '@/lib/useStore';
import { DragScrollView } from '@/platform/scrolling';
import { posTabTitle } from '@/tabs/model/tabTitles';
import { Action } from '@/ui/buttons/Action';
import { GlassButton } from '@/ui/buttons/GlassButton';
import { Touchable } from '@/ui/buttons/Touchable';
import { LoadingIndicator } from '@/ui/LoadingIndicator';
import { layout } from '@/ui/layout';
import { SmallText, Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import type { PendingPaymentSession } from '../../data/links/linkSession';
import { type LinkProgress, lacksPrinter, linkSubtitle, linkTitle } from '../../model/linkProgress';
import { LinkSteps } from './LinkSteps';
import { QrCode } from './QrCode';

/**
 * Busy comes before everything else, so a resend after an error shows the spinner and not the
 * cross. The tick is what remains, and does not by itself mean paid.
 */
function TitleIcon({ busy, error, outdated, live }: LinkProgress) {
  const { colors } = useTheme();
  if (busy) return <LoadingIndicator />;
  // Once paid, an earlier error or an outdated link no longer counts: with `error` set and
  // `live.paid` true, the tick is shown.
  if ((error || outdated) && !live.paid)
    return <XCircleIcon size={26} weight="fill" color={colors.negativeColor} />;
  return <CheckCircleIcon size={26} weight="fill" color={colors.positiveColor} />;
}

/**
 * The alert role lets a screen reader announce the message when it appears.
 */
function Problem({ message }: { message: string }) {
  return (
    <Text role="alert" size={14} color="negativeColor" align="center" style={styles.problem}>
      {message}
    </Text>
  );
}

interface DeliveryActionsProps {
  progress: LinkProgress;
  onResend(): void;
  onChangeMethod(): void;
}

/**
 * An outdated link cannot be sent again, which leaves changing the method as the only action.
 * While busy, both are disabled and the whole group is dimmed.
 */
function DeliveryActions({ progress, onResend, onChangeMethod }: DeliveryActionsProps) {
  const { colors } = useTheme();
  const { delivery, sent, busy, outdated } = progress;
  // `sent` matters for QR alone: false gives "Retry printing" and true gives "Reprint QR", while
  // an SMS link says "Resend" either way.
  const printLabel = sent ? 'Reprint QR' : 'Retry printing';
  const label = delivery === 'qr' ? printLabel : 'Resend';
  return (
    <View style={[layout.centered, styles.actions, busy && styles.waiting]}>
      {!outdated && (
        <GlassButton
          aria-label={label}
          width={200}
          height={40}
          borderRadius={11}
          disabled={busy}
          onPress={onResend}
        >
          <View style={[layout.row, styles.beside]}>
            {delivery === 'qr' && <ReceiptIcon size={18} color={colors.onPrimaryButton} />}
            <Text size={14} weight="medium" color="onPrimaryButton">
              {label}
            </Text>
          </View>
        </GlassButton>
      )}
      <Touchable disabled={busy} onPress={onChangeMethod} style={[layout.centered, styles.textButton]}>
        <Text size={14} weight="medium">
          Change payment method
        </Text>
      </Touchable>
    </View>
  );
}

export function LinkStatusBody({
  session,
  onMinimize,
}: {
  /**
   * `resend`, `changeMethod` and `retryConfirmation` are handed over as bare functions, so they
   * must work without `this`.
   */
  session: PendingPaymentSession;
  onMinimize(): void;
}) {
  const insets = useSafeAreaInsets();
  // Subscribes to the store; reading the state once would leave the screen at its first value.
  const progress = useStore(session.state);
  // Two separate problems. `error` is left out when `lacksPrinter` holds, whereas
  // `confirmationError` is shown whenever it has text, paid or not, and brings "Try again" with
  // it.
  const { live, error, confirmationError } = progress;
  const isQr = progress.delivery === 'qr';
  // The steps come after the scroll view and not inside it, so they stay in place when a long
  // message makes the column scroll.
  return (
    <>
      <ConfigurationModalHeader
        title={`${isQr ? 'QR payment' : 'Payment link'} · ${posTabTitle(session.payment.tab)}`}
        accessibilityLabel="Minimize payment link"
        onBack={onMinimize}
        showBottomBorder={false}
        topInset={insets.top}
        leftInset={insets.left}
        rightInset={insets.right}
      />
      <DragScrollView style={layout.fill} contentContainerStyle={[layout.centered, styles.column]}>
        {isQr && <QrCode image={progress.qrImage} busy={progress.busy} />}
        <View style={[layout.row, styles.beside]}>
          <TitleIcon {...progress} />
          <Text role="heading" size={24} weight="medium">
            {linkTitle(progress)}
          </Text>
        </View>
        <Text color="secondaryText">{linkSubtitle(progress)}</Text>
        {error !== '' && !lacksPrinter(progress) && <Problem message={error} />}
        {!live.paid && (
          <DeliveryActions
            progress={progress}
            onResend={session.resend}
            onChangeMethod={session.changeMethod}
          />
        )}
        {confirmationError !== '' && (
          <>
            <Problem message={confirmationError} />
            <Action label="Try again" onPress={session.retryConfirmation} />
          </>
        )}
        {!live.connected && <SmallText size={13}>Connecting to live payment updates…</SmallText>}
      </DragScrollView>
      <LinkSteps progress={progress} />
    </>
  );
}

/**
 * Free of colours, which come from the theme at render time, so one static sheet serves every
 * theme. `flexGrow` lets the column fill the screen when its content is short and still scroll
 * when it is not.
 */
const styles = StyleSheet.create({
  column: { flexGrow: 1, gap: 8, paddingHorizontal: 24 },
  beside: { gap: 8 },
  problem: { maxWidth: 640 },
  actions: { marginTop: 12 },
  waiting: { opacity: 0.5 },
  textButton: { minHeight: 44, paddingHorizontal: 16 },
});
