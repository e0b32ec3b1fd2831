/*
 * Frames the refund forms in a modal with a heading, a close button and a scrolling body. It holds
 * no open state: `visible` is fixed, so the caller opens it by mounting it and has to unmount it
 * when `onClose` fires.
 */
import { XIcon } from 'phosphor-react-native/src/icons/X';
import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { DragScrollView } from '@/platform/scrolling';
import { layout } from '@/ui/layout';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { Text } from '@/ui/Text';
import { IconButton } from '../controls/IconButton';

export function RefundDialog({ onClose, children }: { onClose(): void; children: ReactNode }) {
  // Read through the hook, so the panel is sized again when the window changes. A window 390 wide
  // gives 358, and one 1024 wide stops at 420.
  const { width, height } = useWindowDimensions();
  return (
    <PosModal visible onClose={onClose}>
      <PosModalPanel style={{ width: Math.min(420, width - 32), maxHeight: height - 48 }}>
        <View style={[layout.row, styles.header]}>
          <Text role="heading" size={18} weight="semibold" style={layout.fill}>
            Create refund
          </Text>
          <IconButton label="Close refund" Icon={XIcon} onPress={onClose} />
        </View>
        <DragScrollView contentContainerStyle={styles.forms}>{children}</DragScrollView>
      </PosModalPanel>
    </PosModal>
  );
}

const styles = StyleSheet.create({
  header: { padding: 8, paddingLeft: 20 },
  forms: { gap: 32, padding: 20, paddingTop: 4 },
});
