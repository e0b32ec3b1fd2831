import { PlusCircleIcon } from 'phosphor-react-native/src/icons/PlusCircle';
import { XCircleIcon } from 'phosphor-react-native/src/icons/XCircle';
import { memo, type ReactNode } from 'react';
import { View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { tabSummaryStyles as styles } from './tabStyles';

/** The rows are 35 points apart, and each control takes its share of the gaps. */
const REACH = { top: 7, bottom: 7, left: 4, right: 4 };

interface ControlProps {
  label: string;
  onPress(): void;
  disabled?: boolean;
}

export function TabSummaryRow({ label, children }: { label: string; children: ReactNode }) {
  return (
    <View style={styles.tabSummaryRow}>
      <Text color="secondaryText" style={styles.tabSummaryLabel}>
        {label}
      </Text>
      <View style={styles.tabSummaryAction}>{children}</View>
    </View>
  );
}

export function SummaryValue({ children }: { children: string }) {
  return (
    <Text color="secondaryText" numberOfLines={1} style={[styles.tabSummaryActionText, layout.shrink]}>
      {children}
    </Text>
  );
}

export function SummaryAdd({ label, text = label, ...press }: ControlProps & { text?: string }) {
  const { colors } = useTheme();
  return (
    <Touchable aria-label={label} hitSlop={REACH} style={[layout.row, { gap: 8 }]} {...press}>
      <PlusCircleIcon size={23} color={colors.secondaryText} style={styles.tabSummaryAddIcon} />
      <SummaryValue>{text}</SummaryValue>
    </Touchable>
  );
}

export function SummaryEdit({ label, text, ...press }: ControlProps & { text: string }) {
  return (
    <Touchable aria-label={label} hitSlop={REACH} style={layout.shrink} {...press}>
      <SummaryValue>{text}</SummaryValue>
    </Touchable>
  );
}

export function SummaryRemove({ label, ...press }: ControlProps) {
  const { colors } = useTheme();
  return (
    <Touchable aria-label={label} hitSlop={REACH} style={styles.tabSummaryRemoveIcon} {...press}>
      <XCircleIcon size={20} weight="fill" color={colors.iconColor} style={{ opacity: 0.5 }} />
    </Touchable>
  );
}

export interface SummaryRowProps {
  /** What the buttons call it: "Add tab note", "Remove delivery fee". */
  name: string;
  label: string;
  /** Null while the order has none. */
  value: string | null;
  onPress(): void;
  onClear(): void;
  disabled: boolean;
}

/** A charge that staff can only waive or put back. */
export const ChargeRow = memo(function ChargeRow(props: SummaryRowProps) {
  const { name, label, value, onPress, onClear, disabled } = props;
  return (
    <TabSummaryRow label={label}>
      {value === null ? (
        <SummaryAdd label={`Add ${name}`} onPress={onPress} disabled={disabled} />
      ) : (
        <>
          <SummaryValue>{value}</SummaryValue>
          <SummaryRemove label={`Remove ${name}`} onPress={onClear} disabled={disabled} />
        </>
      )}
    </TabSummaryRow>
  );
});
