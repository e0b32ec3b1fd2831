import { useState } from 'react';
import { View } from 'react-native';
import type { VoidReason } from '@/order/model/tab';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';

const VOID_REASONS: [VoidReason, string][] = [
  ['comp', 'Comp'],
  ['dine_and_dash', 'Dine and dash'],
  ['other', 'Other'],
];

interface TabActionsModalProps {
  visible: boolean;
  onClose(): void;
  onVoid(reason: VoidReason): void;
  onPrint?(): void;
  /** Without it "Move tab" shows disabled. */
  onMove?(): void;
  /** Without it there is no "Clear table". */
  onClear?(): void;
  clearDisabled?: boolean;
  printDisabled?: boolean;
  voidDisabled?: boolean;
  /** Opens on the reasons for voiding. */
  reasonOnly?: boolean;
}

type Row = { label: string; onPress(): void; disabled?: boolean };

/** What can be done to a whole tab; voiding it asks why. */
export function TabActionsModal(props: TabActionsModalProps) {
  const { visible, onClose, onVoid, onPrint, onMove, onClear, clearDisabled, printDisabled, voidDisabled } =
    props;
  const styles = useStyles();
  const [asksReason, setAsksReason] = useState(props.reasonOnly ?? false);

  const closeThen = (action?: () => void) => () => {
    setAsksReason(false);
    onClose();
    action?.();
  };
  const actions: Row[] = [
    { label: 'Print', onPress: closeThen(onPrint), disabled: printDisabled },
    { label: 'Move tab', onPress: closeThen(onMove), disabled: !onMove },
    ...(onClear ? [{ label: 'Clear table', onPress: closeThen(onClear), disabled: clearDisabled }] : []),
    { label: 'Void tab', onPress: () => setAsksReason(true), disabled: voidDisabled },
  ];
  const reasons: Row[] = VOID_REASONS.map(([reason, label]) => ({
    label,
    onPress: closeThen(() => onVoid(reason)),
    disabled: voidDisabled,
  }));

  return (
    <PosModal visible={visible} onClose={closeThen()}>
      <View style={[layout.fill, layout.centered, styles.frame]}>
        <PosModalPanel style={styles.panel}>
          {(asksReason ? reasons : actions).map(({ label, onPress, disabled }, index) => (
            <Touchable
              key={label}
              aria-label={label}
              onPress={onPress}
              disabled={disabled}
              style={[layout.centered, styles.row, index > 0 && styles.divided]}
            >
              <Text size={17} style={disabled && styles.disabled}>
                {label}
              </Text>
            </Touchable>
          ))}
        </PosModalPanel>
      </View>
    </PosModal>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  frame: { padding: 20, pointerEvents: 'box-none' },
  panel: { width: 380, maxWidth: '100%' },
  row: { minHeight: 64 },
  divided: { borderTopWidth: 1, borderColor: colors.elevatedDivider },
  disabled: { opacity: 0.4 },
}));
