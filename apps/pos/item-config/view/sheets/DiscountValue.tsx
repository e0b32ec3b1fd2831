/*
 * Shows the discount as it is being typed, with a hint beneath it that suits the mode. It only
 * displays the entry; the whole area is one button, and the caller decides what a press does. The
 * free-of-charge mode takes no number, so it replaces both the value and the hint with a fixed
 * text.
 */
import { StyleSheet } from 'react-native';
import { type AmountEntry, shownFraction } from '@/lib/amountEntry';
import {
  formatMinorCurrency,
  getCurrencyDecimalSeparator,
  getCurrencySymbol,
  getCurrencySymbolPosition,
} from '@/lib/currencyFormatting';
import type { DiscountMode } from '@/tabs/model/itemDiscount';
import { Pressable } from '@/ui/buttons/Pressable';
import { Text } from '@/ui/Text';

interface DiscountValueProps {
  mode: DiscountMode;
  entry: AmountEntry;
  /** The amount that the discount is taken from. */
  basisMinor: number;
  currency: string;
  onPress(): void;
}

const SIZE = 80;
/**
 * In minor units, so 100 reads as 1.00 in a currency with two decimals. It is used only for the
 * hint.
 */
const SUGGESTED_MIN_PRICE = 100;

function TypedNumber({ mode, entry, currency }: DiscountValueProps) {
  const unit = mode === 'percent' ? '%' : getCurrencySymbol(currency);
  // The percent sign follows the number whatever the currency. With 12 typed and 50 as the shown
  // fraction, a dollar amount reads $12.50 and a percentage 12.50%.
  const unitLeads = mode !== 'percent' && getCurrencySymbolPosition(currency) === 'before';
  const inkOf = (part: AmountEntry['focus']) => (entry.focus === part ? 'primaryText' : 'secondaryText');
  return (
    <Text size={SIZE} color={inkOf('whole')} numberOfLines={1}>
      {unitLeads && unit}
      {entry.whole}
      <Text size={SIZE} color={inkOf('fraction')}>
        {getCurrencyDecimalSeparator() + shownFraction(entry)}
      </Text>
      {!unitLeads && unit}
    </Text>
  );
}

/** The number being typed, with its focused part lit, over a hint of its limit. */
export function DiscountValue(props: DiscountValueProps) {
  const { mode, basisMinor, currency, onPress } = props;
  // There is no entry for 'foc'. The check on mode below rules it out before hints is indexed,
  // which also satisfies the type checker.
  const hints = {
    amount: `Max ${formatMinorCurrency(basisMinor, currency)}`,
    percent: 'Max 100%',
    fixed_price: `Min ${formatMinorCurrency(SUGGESTED_MIN_PRICE, currency)}`,
  };
  return (
    <Pressable role="button" aria-label="Discount value" onPress={onPress} style={styles.box}>
      {mode === 'foc' ? (
        <Text size={56}>Free Of Charge</Text>
      ) : (
        <>
          <TypedNumber {...props} />
          <Text color="secondaryText">{hints[mode]}</Text>
        </>
      )}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  box: { flex: 1, alignItems: 'center', justifyContent: 'center' },
});
