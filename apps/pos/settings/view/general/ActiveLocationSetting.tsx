/*
 * Shows the name of the current restaurant, its address if it has one, and a button that opens a
 * modal for changing it. The selection itself is left to RestaurantSelectionContent, which starts
 * from the current restaurant. This component keeps only whether the modal is open, and shows
 * whatever restaurant its prop brings.
 */
import { useState } from 'react';
import { View } from 'react-native';
import type { Restaurant } from '@/session/model/account';
import { RestaurantSelectionContent } from '@/session/view/RestaurantSelectionContent';
import { SettingsActionButton } from '@/ui/buttons/SettingsActionButton';
import { PosModal } from '@/ui/modals/PosModal';
import { SettingsSection } from '@/ui/settings/SettingsSection';
import { Text } from '@/ui/Text';
import { generalStyles } from './generalStyles';

export function ActiveLocationSetting({ restaurant }: { restaurant: Restaurant }) {
  const [isChoosing, setChoosing] = useState(false);
  // Serves both ways out of the modal, closing it and finishing a selection.
  const close = () => setChoosing(false);
  return (
    <SettingsSection title="Active location" description={null} controlsStyle={{ gap: 6, paddingTop: 10 }}>
      <Text size={16} weight="medium">
        {restaurant.name}
      </Text>
      {restaurant.address ? <Text color="secondaryText">{restaurant.address}</Text> : null}
      <View style={generalStyles.action}>
        <SettingsActionButton label="Change location" onPress={() => setChoosing(true)} />
      </View>
      <PosModal visible={isChoosing} onClose={close}>
        <RestaurantSelectionContent
          modal
          initialSelectedId={restaurant.id}
          buttonLabel="Change location"
          onSelected={close}
        />
      </PosModal>
    </SettingsSection>
  );
}
