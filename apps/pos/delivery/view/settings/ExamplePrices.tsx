import { View } from 'react-native';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import type { FeeModel } from '../../model/settings/deliveryPricing';
import { type DeliveryPricingDraft, exampleFee } from '../../model/settings/pricingDraft';
import { Caption, Note, sectionStyles } from './sectionParts';

const JOURNEYS = [
  { distance: 2, minutes: 10 },
  { distance: 3, minutes: 15 },
  { distance: 6, minutes: 26 },
];

const FORMULAS: Record<FeeModel, string> = {
  base_and_distance:
    'The base fee covers the included distance. Any additional distance is rounded up to a full increment.',
  time_and_distance: 'Hourly rate × driving hours + distance rate × journey distance.',
};

const deviceLocale = new Intl.NumberFormat().resolvedOptions().locale;

export function ExamplePrices({ draft, currency }: { draft: DeliveryPricingDraft; currency: string }) {
  const styles = useStyles();
  return (
    <View style={sectionStyles.block}>
      <Caption
        title="Example delivery prices"
        note="Using your current rates and the example journeys below."
      />
      <View role="list" aria-label="Example delivery prices">
        {JOURNEYS.map(({ distance, minutes }) => {
          const fee = exampleFee(draft, distance, minutes);
          const duration = draft.model === 'time_and_distance' ? ` · ${minutes} minutes` : '';
          return (
            <View key={distance} role="listitem" style={[sectionStyles.spread, styles.journey]}>
              <Text color="secondaryText">{`${distance} ${draft.unit}${duration}`}</Text>
              <Text weight="medium">
                {fee === null ? '—' : formatMinorCurrency(fee, currency, deviceLocale)}
              </Text>
            </View>
          );
        })}
      </View>
      <Note>{`${FORMULAS[draft.model]} Based on the one-way driving route, with the price shown before checkout.`}</Note>
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  journey: { borderBottomWidth: 1, borderBottomColor: colors.actionDivider },
}));
