import { StyleSheet, View } from 'react-native';
import { getCurrencySymbol } from '@/lib/currencyFormatting';
import { SettingsActionButton } from '@/ui/buttons/SettingsActionButton';
import { Input } from '@/ui/inputs/Input';
import { SettingsSection } from '@/ui/settings/SettingsSection';
import { SmallText } from '@/ui/Text';
import type { DistanceUnit, FeeModel, PricingMode } from '../../model/settings/deliveryPricing';
import {
  type DeliveryPricingDraft,
  inUnit,
  type RateField,
  shownRate,
  withSuggestedRates,
  withTypedRate,
} from '../../model/settings/pricingDraft';
import { type Choice, ChoiceGroup } from './ChoiceGroup';
import { ExamplePrices } from './ExamplePrices';
import { Caption, sectionStyles, useIsNarrow } from './sectionParts';

const MODES: Choice<PricingMode>[] = [
  { value: 'zones', label: 'Delivery zones only', description: 'Use a fixed fee for each delivery zone.' },
  {
    value: 'ad_hoc',
    label: 'Ad-hoc pricing only',
    description: 'Calculate every delivery fee from the estimated driving journey.',
  },
  {
    value: 'zones_with_ad_hoc',
    label: 'Zones with ad-hoc delivery',
    description: 'Use fixed fees inside zones and journey pricing outside them.',
  },
];

const UNITS: Choice<DistanceUnit>[] = [
  { value: 'km', label: 'Kilometres (km)' },
  { value: 'mi', label: 'Miles (mi)' },
];

const MODELS: Choice<FeeModel>[] = [
  { value: 'time_and_distance', label: 'Time and distance' },
  { value: 'base_and_distance', label: 'Base fee and distance' },
];

const SUGGESTION =
  '£5 for the first mile, then £0.75 per additional half-mile, rounded up. Suggested rates exclude VAT; no VAT is added automatically to these amounts.';

interface PricingProps {
  draft: DeliveryPricingDraft;
  currency: string;
  disabled: boolean;
  onChange(draft: DeliveryPricingDraft): void;
}

function rateInputs({ model, unit }: DeliveryPricingDraft, symbol: string): [RateField, label: string][] {
  if (model === 'time_and_distance') {
    return [
      ['hourly_rate_minor', `Price per hour (${symbol})`],
      ['per_mile_rate_minor', `${unit === 'km' ? 'Price per km' : 'Price per mile'} (${symbol})`],
    ];
  }
  return [
    ['base_fee_minor', `Base fee (${symbol})`],
    ['included_miles', `Distance included (${unit})`],
    ['increment_fee_minor', `Price per increment (${symbol})`],
    ['distance_increment_miles', `Distance increment (${unit})`],
  ];
}

function RateInputs({ draft, currency, disabled, onChange }: PricingProps) {
  const flexBasis = useIsNarrow() ? '100%' : '45%';
  return (
    <View style={[styles.inputs, disabled && styles.dimmed]}>
      {rateInputs(draft, getCurrencySymbol(currency)).map(([field, label]) => (
        <View key={field} style={[styles.rate, { flexBasis }]}>
          <SmallText>{label}</SmallText>
          <Input
            aria-label={label}
            value={shownRate(draft, field)}
            onChangeText={(text) => onChange(withTypedRate(draft, field, text))}
            inputMode="decimal"
            maxLength={24}
            readOnly={disabled}
            containerStyle={styles.input}
          />
        </View>
      ))}
    </View>
  );
}

function JourneyPricing(props: PricingProps) {
  const { draft, currency, disabled, onChange } = props;
  return (
    <>
      <View>
        <Caption title="Distance unit" />
        <ChoiceGroup
          horizontal
          label="Distance unit"
          options={UNITS}
          value={draft.unit}
          onChange={(unit) => onChange(inUnit(draft, unit))}
          disabled={disabled}
        />
      </View>
      <View>
        <Caption title="Delivery fee calculation" />
        <ChoiceGroup
          label="Delivery fee calculation"
          options={MODELS}
          value={draft.model}
          onChange={(model) => onChange({ ...draft, model })}
          disabled={disabled}
        />
      </View>
      <RateInputs {...props} />
      {currency === 'GBP' && (
        <View style={sectionStyles.block}>
          <Caption title="Suggested rates" note={SUGGESTION} />
          <View style={styles.suggest}>
            <SettingsActionButton
              label="Use suggested rates"
              onPress={() => onChange(withSuggestedRates(draft))}
              disabled={disabled}
            />
          </View>
        </View>
      )}
      <ExamplePrices draft={draft} currency={currency} />
    </>
  );
}

export function DeliveryPricingSettings(props: PricingProps) {
  const { draft, disabled, onChange } = props;
  return (
    <SettingsSection
      title="Delivery pricing"
      description="Set fixed zone fees, automatic journey pricing, or a combination of both."
      controlsStyle={sectionStyles.stack}
    >
      <ChoiceGroup
        label="Delivery pricing"
        options={MODES}
        value={draft.mode}
        onChange={(mode) => onChange({ ...draft, mode })}
        disabled={disabled}
      />
      {draft.mode !== 'zones' && <JourneyPricing {...props} />}
    </SettingsSection>
  );
}

const styles = StyleSheet.create({
  inputs: { flexDirection: 'row', flexWrap: 'wrap', gap: 16 },
  rate: { flexGrow: 1, gap: 8 },
  input: { height: 48 },
  dimmed: { opacity: 0.5 },
  suggest: { width: 200 },
});
