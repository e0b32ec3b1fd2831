import { type AmountEntry, shownFraction } from '@/lib/amountEntry';
import {
  getCurrencyDecimalSeparator,
  getCurrencySymbol,
  getCurrencySymbolPosition,
} from '@/lib/currencyFormatting';
import { useLocationCurrency } from '@/session/view/useAuth';
import { Pressable } from '@/ui/buttons/Pressable';
import { Text } from '@/ui/Text';

export const AMOUNT_HEIGHT = 96;
const FIGURES = { size: 80, lineHeight: AMOUNT_HEIGHT, weight: 'medium' } as const;

/** The amount being typed, with the part that the keys go to in the stronger colour. */
export function CountedAmount({ amount, onPress }: { amount: AmountEntry; onPress(): void }) {
  const currency = useLocationCurrency();
  const symbol = getCurrencySymbol(currency);
  const symbolLeads = getCurrencySymbolPosition(currency) === 'before';
  const decimals = getCurrencyDecimalSeparator() + shownFraction(amount);
  const colorOf = (part: AmountEntry['focus']) => (part === amount.focus ? 'primaryText' : 'secondaryText');
  return (
    <Pressable role="button" aria-label={`Cash drawer amount ${amount.whole}${decimals}`} onPress={onPress}>
      <Text {...FIGURES} color={colorOf('whole')}>
        {symbolLeads && symbol}
        {amount.whole}
        <Text {...FIGURES} color={colorOf('fraction')}>
          {decimals}
        </Text>
        {!symbolLeads && symbol}
      </Text>
    </Pressable>
  );
}
