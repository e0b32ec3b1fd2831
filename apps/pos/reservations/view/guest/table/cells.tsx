import { StyleSheet, View } from 'react-native';
import { titleCase } from '@/transactions/model/transactionText';
import { Touchable } from '@/ui/buttons/Touchable';
import { Text, type TextProps } from '@/ui/Text';
import type { ColorName } from '@/ui/theme/colors';
import { useTheme } from '@/ui/theme/useTheme';

const GOOD = ['succeeded', 'success_cash_due', 'seated', 'confirmed', 'completed'];
const OVER = ['refunded', 'voided', 'cancelled', 'declined', 'no-show'];

function toneOf(status: string): ColorName {
  if (GOOD.includes(status)) return 'positiveColor';
  return OVER.includes(status) ? 'primaryText' : 'primaryUI';
}

export function CellText(text: TextProps) {
  return <Text size={14} numberOfLines={1} {...text} />;
}

export function CustomerTableLink({ title, onPress }: { title: string; onPress(): void }) {
  const borderColor = useTheme().colors.secondaryText;
  return (
    <Touchable aria-label={title} hitSlop={10} onPress={onPress} style={[styles.link, { borderColor }]}>
      <CellText weight="medium" color="secondaryText">
        {title}
      </CellText>
    </Touchable>
  );
}

export function CustomerStatusBadge({ status }: { status: string }) {
  const { colors, mode } = useTheme();
  const color = colors[toneOf(status)];
  const tint = { borderColor: `${color}55`, backgroundColor: color + (mode === 'dark' ? '22' : '0D') };
  return (
    <View style={[styles.badge, tint]}>
      <CellText size={12} weight="medium" color={color}>
        {titleCase(status)}
      </CellText>
    </View>
  );
}

const hugging = { alignSelf: 'flex-start', maxWidth: '100%' } as const;

const styles = StyleSheet.create({
  link: { ...hugging, borderBottomWidth: 1, borderStyle: 'dotted' },
  badge: { ...hugging, paddingHorizontal: 6, paddingVertical: 2, borderWidth: 1, borderRadius: 5 },
});
