/*
 * Frames the dialogs of the printing screens. `PrintingModal` is the window, and
 * `PrintingModalPanel` is the box inside it with heading and close button. Each takes its own
 * `busy`: the first then ignores requests to close, the second disables its button, so a dialog
 * that must stay open needs both.
 */
import type { ReactNode } from 'react';
import { ScrollView, type ScrollViewProps, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useKeyboardHeight } from '@/platform/keyboardHeight';
import { layout } from '@/ui/layout';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { SessionToastStack } from '@/ui/notices/SessionToastStack';
import { Text } from '@/ui/Text';
import { CloseButton } from './buttons';
import { Hint } from './texts';

const INSET = 15;

interface PrintingModalProps {
  onClose(): void;
  /** Keeps it open. */
  busy?: boolean;
  children: ReactNode;
}

/** Shown for as long as it is mounted, with the notices that it would otherwise cover. */
export function PrintingModal({ onClose, busy = false, children }: PrintingModalProps) {
  // A request to close while busy is dropped, not kept for later. Otherwise it is for the owner to
  // unmount this in `onClose`, since `visible` never turns off.
  return (
    <PosModal visible onClose={() => busy || onClose()}>
      {children}
      <SessionToastStack />
    </PosModal>
  );
}

interface PrintingModalPanelProps extends PrintingModalProps {
  title: string;
  subtitle?: string;
  closeLabel?: string;
  /** The children reach the panel's edges. */
  insetContent?: boolean;
  maxWidth?: number;
}

/** A titled panel with a close button, which keeps above the keyboard. */
export function PrintingModalPanel({
  title,
  subtitle,
  closeLabel = `Close ${title.toLowerCase()}`,
  onClose,
  busy,
  insetContent = false,
  maxWidth = 440,
  children,
}: PrintingModalPanelProps) {
  const window = useWindowDimensions();
  const keyboard = useKeyboardHeight();
  // In a window 800 high, a keyboard of 300 leaves the panel at most 452, and the margin lifts it
  // by the same 300. A window 400 wide narrows it to 368.
  const frame = {
    width: Math.min(maxWidth, window.width - 32),
    maxHeight: window.height - keyboard - 48,
    marginBottom: keyboard,
  };
  return (
    <PosModalPanel style={frame}>
      <View style={[layout.row, styles.header]}>
        <View style={layout.fill}>
          <Text role="heading" weight="medium">
            {title}
          </Text>
          {subtitle !== undefined && <Hint>{subtitle}</Hint>}
        </View>
        <CloseButton label={closeLabel} disabled={busy} onPress={onClose} />
      </View>
      {insetContent ? children : <View style={[layout.shrink, styles.content]}>{children}</View>}
    </PosModalPanel>
  );
}

/** The scrolling body of a panel with `insetContent`. */
export function PanelScroll(props: ScrollViewProps) {
  // With "handled", a button can be pressed while the keyboard is up, where the first tap would
  // otherwise only close it. The content style comes last and cannot be replaced through the
  // props.
  return <ScrollView keyboardShouldPersistTaps="handled" {...props} contentContainerStyle={styles.content} />;
}

const styles = StyleSheet.create({
  header: { gap: 12, padding: INSET },
  content: { gap: 14, padding: INSET, paddingTop: 5 },
});
