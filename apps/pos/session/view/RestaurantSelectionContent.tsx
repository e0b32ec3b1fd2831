import { useState } from 'react';
import { View } from 'react-native';
import { errorMessage } from '@/lib/errors';
import { PrimaryButton } from '@/ui/buttons/PrimaryButton';
import { SettingsActionButton } from '@/ui/buttons/SettingsActionButton';
import { TinySpinner } from '@/ui/buttons/TinySpinner';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { ErrorText } from '@/ui/notices/ErrorText';
import { SmallText, Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { useBusyAction } from '@/ui/useBusyAction';
import { selectRestaurant } from '../data/signIn';
import { ownerChoices } from '../model/locationChoices';
import { ChoiceList } from './ChoiceList';
import { useAuth } from './useAuth';

interface RestaurantSelectionContentProps {
  initialSelectedId?: string;
  onSelected?(): void;
  buttonLabel?: string;
  /** Drawn as a modal's panel, as in the settings, instead of inside a sign-in frame. */
  modal?: boolean;
}

function NoLocations() {
  const styles = useStyles();
  return (
    <View style={styles.empty}>
      <Text weight="medium">No active locations found</Text>
      <SmallText lineHeight={20}>
        This owner can sign in, but does not currently have access to an active restaurant.
      </SmallText>
    </View>
  );
}

function LocationForm({
  initialSelectedId,
  onSelected,
  buttonLabel = 'Next',
  modal = false,
}: RestaurantSelectionContentProps) {
  const styles = useStyles();
  const { colors } = useTheme();
  const { restaurants, selectedRestaurant } = useAuth();
  const [chosenId, setChosenId] = useState(initialSelectedId ?? restaurants[0]?.id);
  const [error, setError] = useState('');
  const { busy, run } = useBusyAction();
  const chosen = restaurants.find(({ id }) => id === chosenId);

  function confirm() {
    if (!chosen) return;
    void run(
      async () => {
        setError('');
        if (chosen.id !== selectedRestaurant?.id) await selectRestaurant(chosen);
        onSelected?.();
      },
      (failure) => setError(errorMessage(failure, 'Could not change location.')),
    );
  }

  if (restaurants.length === 0) return <NoLocations />;
  return (
    <>
      <ChoiceList
        choices={ownerChoices(restaurants)}
        chosenId={chosenId}
        disabled={busy}
        bare={modal}
        onChoose={setChosenId}
      />
      <ErrorText message={error} style={[styles.below, modal && styles.inset]} />
      {modal ? (
        <View style={styles.bar}>
          <SettingsActionButton label={buttonLabel} disabled={!chosen} busy={busy} onPress={confirm} />
        </View>
      ) : (
        <View style={styles.below}>
          <PrimaryButton
            label={buttonLabel}
            disabled={busy || !chosen}
            rightContent={busy ? <TinySpinner color={colors.onPrimaryButton} /> : undefined}
            onPress={confirm}
          />
        </View>
      )}
    </>
  );
}

/** An owner's locations, and the button that binds the device to one of them. */
export function RestaurantSelectionContent(props: RestaurantSelectionContentProps) {
  const styles = useStyles();
  const form = <LocationForm {...props} />;
  return props.modal ? <PosModalPanel style={styles.panel}>{form}</PosModalPanel> : form;
}

const useStyles = themedStyles(({ colors }) => ({
  panel: { width: 430, maxWidth: '92%', maxHeight: '90%' },
  empty: {
    gap: 8,
    padding: 20,
    borderWidth: 1,
    borderRadius: 12,
    borderColor: colors.inputBorder,
    backgroundColor: colors.background,
  },
  below: { marginTop: 12 },
  inset: { paddingHorizontal: 12 },
  bar: { padding: 12, borderTopWidth: 1, borderTopColor: colors.primaryBorder },
}));
