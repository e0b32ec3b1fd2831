/*
 * Prints a customer copy or a kitchen ticket from one button and reports the outcome as a notice.
 * A press opens a menu of the documents on offer, except on an icon that offers the customer copy
 * alone, which prints at once. Both ways run through the same action, whose target is the kind
 * being printed: it disables the button and marks the option in the menu. Delivered jobs give a
 * success notice, while undelivered ones and rejections give a large failure.
 */
import { PrinterIcon } from 'phosphor-react-native/src/icons/Printer';
import { ReceiptIcon } from 'phosphor-react-native/src/icons/Receipt';
import { useState } from 'react';
import { ActivityIndicator, type GestureResponderEvent } from 'react-native';
import type { DocumentKind } from '@/printing/model/documents/printDocument';
import { jobStatus } from '@/printing/model/jobs/jobStatus';
import { isDelivered, type PrintBatchResult } from '@/printing/model/jobs/printJob';
import { Pressable } from '@/ui/buttons/Pressable';
import { layout } from '@/ui/layout';
import { PosActionMenuPanel } from '@/ui/modals/PosActionMenuPanel';
import { PosModal } from '@/ui/modals/PosModal';
import { showLargeFailure, showNotices } from '@/ui/notices/showNotices';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { useActionOn } from '@/ui/useBusyAction';

interface PrintReceiptButtonProps {
  /**
   * Resolving does not mean printed: the result may describe a blocked job, so `isDelivered`
   * decides.
   */
  onPrint(kind: DocumentKind): Promise<PrintBatchResult>;
  /** Offers the customer copy. */
  customer?: boolean;
  /** Offers the kitchen ticket. */
  ticket?: boolean;
  /**
   * "icon" shows a printer without the label, and a spinner in its place while printing. The
   * others keep the receipt icon and label throughout.
   */
  variant?: 'button' | 'icon' | 'ghost' | 'link';
  label?: string;
}

function showOutcome(result: PrintBatchResult) {
  if (isDelivered(result)) showNotices([{ kind: 'success', title: 'Printing', message: jobStatus(result) }]);
  else showLargeFailure('Printing', jobStatus(result));
}

/** Prints a finished payment or report, and tells staff what became of it. */
export function PrintReceiptButton({
  onPrint,
  customer = true,
  ticket = true,
  variant = 'button',
  label = 'Print receipt',
}: PrintReceiptButtonProps) {
  const { colors } = useTheme();
  const styles = useStyles();
  const [menuOpen, setMenuOpen] = useState(false);
  const color = variant === 'ghost' || variant === 'link' ? colors.primaryButton : colors.primaryText;

  // `finally` closes the menu on success and failure alike, and passes the result or error on. The
  // menu is therefore told to close before the outcome is shown.
  const { target: printing, start: print } = useActionOn(
    async (kind: DocumentKind) => showOutcome(await onPrint(kind).finally(() => setMenuOpen(false))),
    (error) => showLargeFailure('Printing', error, 'Receipt could not be printed.'),
  );
  const busy = printing !== null;

  function press(event: GestureResponderEvent) {
    // Keeps the press from also reaching a pressable around this button.
    event.stopPropagation();
    // With only the customer copy on offer, an icon prints it directly, while a "button" still
    // opens a menu of one.
    if (variant === 'icon' && customer && !ticket) void print('receipt');
    else setMenuOpen(true);
  }

  // The kind serves as the key, which is how `busyKey` finds the option being printed.
  const option = (kind: DocumentKind, text: string) => ({
    key: kind,
    label: text,
    onPress: () => print(kind),
  });
  const options = [
    ...(customer ? [option('receipt', 'Print customer copy')] : []),
    ...(ticket ? [option('kitchen', 'Print ticket')] : []),
  ];
  const icon = busy ? <ActivityIndicator color={color} /> : <PrinterIcon size={22} color={color} />;
  // The ghost gets a background while pressed; the others fade to half.
  const pressedStyle = variant === 'ghost' ? styles.filled : styles.dimmed;

  // The menu cannot be dismissed during a print: `setMenuOpen(busy)` keeps it open while busy is
  // true and closes it otherwise.
  return (
    <>
      <Pressable
        role="button"
        aria-label={label}
        disabled={busy}
        onPress={press}
        style={({ pressed }) => [layout.row, styles.base, styles[variant], pressed && pressedStyle]}
      >
        {variant === 'icon' ? (
          icon
        ) : (
          <>
            <ReceiptIcon size={18} color={color} />
            <Text size={14} weight="medium" color={color}>
              {label}
            </Text>
          </>
        )}
      </Pressable>
      {menuOpen && (
        <PosModal visible onClose={() => setMenuOpen(busy)}>
          <PosActionMenuPanel options={options} busyKey={printing} />
        </PosModal>
      )}
    </>
  );
}

/**
 * `styles[variant]` looks these up by name, so a new variant needs an entry here.
 */
const useStyles = themedStyles(({ colors }) => ({
  base: { justifyContent: 'center', gap: 8 },
  icon: { width: 44, height: 44 },
  ghost: { width: '100%', height: 45, borderRadius: 11 },
  link: { minHeight: 44 },
  button: {
    height: 36,
    paddingHorizontal: 12,
    borderRadius: 9,
    borderWidth: 1,
    borderColor: colors.elevatedDivider,
  },
  filled: { backgroundColor: colors.subtleSurface },
  dimmed: { opacity: 0.5 },
}));
