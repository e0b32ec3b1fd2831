import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { VoidReason } from '@/tabs/model/tab';
import { layout } from '@/ui/layout';
import { type ActionMenuOption, PosActionMenuPanel } from '@/ui/modals/PosActionMenuPanel';
import { PosModal } from '@/ui/modals/PosModal';

const VOID_REASONS: [VoidReason, string][] = [
  ['comp', 'Comp'],
  ['dine_and_dash', 'Dine and dash'],
  ['other', 'Other'],
];

interface TabActionsModalProps {
  visible: boolean;
  /** What the actions are about, where staff may have one ticket in mind and not the whole tab. */
  title?: string;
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

type Row = Omit<ActionMenuOption, 'key'>;

/** What can be done to a whole tab; voiding it asks why. */
export function TabActionsModal(props: TabActionsModalProps) {
  const { visible, onClose, onVoid, onPrint, onMove, onClear, clearDisabled, printDisabled, voidDisabled } =
    props;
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
  const options = (asksReason ? reasons : actions).map((row) => ({ ...row, key: row.label }));

  return (
    <PosModal visible={visible} onClose={closeThen()}>
      <View style={[layout.fill, layout.centered, styles.frame]}>
        <PosActionMenuPanel title={props.title} options={options} />
      </View>
    </PosModal>
  );
}

const styles = StyleSheet.create({
  frame: { padding: 20, pointerEvents: 'box-none' },
});
