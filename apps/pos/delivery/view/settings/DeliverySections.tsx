import { StyleSheet } from 'react-native';
import { SettingsSection } from '@/ui/settings/SettingsSection';
import { Text } from '@/ui/Text';
import {
  deliveryAddressLookupFields,
  deliveryAddressLookupOptions,
  isUkRestaurant,
} from '../../model/addressLookup';
import { managedPricingSentence } from '../../model/settings/deliverySettings';
import { ChoiceGroup } from './ChoiceGroup';
import { DeliveryPricingSettings } from './DeliveryPricingSettings';
import { MethodSection } from './MethodSection';
import { Caption, type SectionProps, SwitchRow } from './sectionParts';
import { TimeFormatSection } from './TimeFormatSection';

function StoreAvailability({ settings, editor, disabled }: SectionProps) {
  return (
    <SettingsSection
      title="Store availability"
      description="Temporarily stop online orders without changing the weekly hours."
    >
      <SwitchRow
        title="Close store"
        value={settings.is_manually_closed}
        onChange={(is_manually_closed) => editor.edit({ is_manually_closed })}
        disabled={disabled}
      />
    </SettingsSection>
  );
}

function Pricing({ settings, draft, currency, editor, disabled }: SectionProps) {
  if (!settings.pricingManaged) {
    return (
      <DeliveryPricingSettings
        draft={draft}
        currency={currency}
        disabled={disabled}
        onChange={editor.editPricing}
      />
    );
  }
  return (
    <SettingsSection title="Delivery pricing" description={null} controlsStyle={styles.managed}>
      <Caption
        title="Ad-hoc pricing"
        note="Delivery prices are set by Brenvo and calculated from the driving distance."
      />
      <Text>{managedPricingSentence(settings.pricing ?? {}, currency)}</Text>
    </SettingsSection>
  );
}

function AddressLookup({ settings, editor, disabled }: SectionProps) {
  return deliveryAddressLookupFields.map(({ key, title, description }) => (
    <SettingsSection key={key} title={title} description={description}>
      <ChoiceGroup
        mark="radio"
        label={title}
        options={deliveryAddressLookupOptions}
        value={settings[key]}
        onChange={(mode) => editor.edit({ [key]: mode })}
        disabled={disabled}
      />
    </SettingsSection>
  ));
}

export function DeliverySections(props: SectionProps) {
  return (
    <>
      <StoreAvailability {...props} />
      <TimeFormatSection {...props} />
      <Pricing {...props} />
      {isUkRestaurant(props.countryCode) && <AddressLookup {...props} />}
      <MethodSection {...props} method="delivery" />
      <MethodSection {...props} method="pickup" />
    </>
  );
}

const styles = StyleSheet.create({
  // Level with the section's title, which leaves room for a control's height.
  managed: { gap: 10, paddingTop: 12 },
});
