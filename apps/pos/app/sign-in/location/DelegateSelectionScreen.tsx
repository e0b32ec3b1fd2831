/*
 * Lets a delegate find a location through a list or a search. `useDelegateChoice` holds the picked
 * row, the step and the query, and this screen draws them as a list with a Next button. A query
 * locks both of these and floats matching locations over the screen, where a press opens one
 * directly. `useDropdownBox` measures the views marked with its two refs to place those matches.
 */
import { StyleSheet, View } from 'react-native';
import { matchingLocations, normalised } from '@/session/model/locationChoices';
import { ChoiceList } from '@/session/view/ChoiceList';
import { PrimaryButton } from '@/ui/buttons/PrimaryButton';
import { Input } from '@/ui/inputs/Input';
import { SmallText } from '@/ui/Text';
import { AuthFrame } from '../frame/AuthFrame';
import { AuthLink } from '../frame/AuthLink';
import { SignOutLink } from '../frame/SignOutLink';
import { LocationMatches } from './LocationMatches';
import { useDelegateChoice } from './useDelegateChoice';
import { useDropdownBox } from './useDropdownBox';

const RESELLER_STEP = {
  title: 'Select reseller',
  description: 'Select the reseller whose restaurants you want to manage.',
};
const LOCATION_STEP = {
  title: 'Select Restaurant location',
  description: 'Select the location of the restaurant you want to manage the POS of.',
};

export function DelegateSelectionScreen() {
  const choice = useDelegateChoice();
  // The box counts its offsets from the view that carries `screenRef`, so `LocationMatches` has to
  // be a direct child of that view and not of the form.
  const { screenRef, fieldRef, box, measure } = useDropdownBox();
  const { busy, query, choices, chosenId, back } = choice;
  // Tests the normalised query, so text that normalises to nothing leaves the list and Next in
  // use.
  const isSearching = normalised(query) !== '';

  // Both the outer view and the form report their layout to `measure`, since a change in either
  // can move the field; focusing the field measures once more. Matches come from all of
  // `restaurants`, not from the chosen reseller's part, so a search on the reseller step can go
  // straight to a location. Until a first measurement has given a box, nothing floats.
  return (
    <View ref={screenRef} onLayout={measure} style={styles.screen}>
      <AuthFrame
        {...(choice.isResellerStep ? RESELLER_STEP : LOCATION_STEP)}
        maxWidth={430}
        descriptionMaxWidth={430}
        verticallyCentered
        footer={
          <>
            <View>
              {back && <AuthLink label="Back" disabled={busy} onPress={back} style={styles.link} />}
            </View>
            <SignOutLink label="Sign out" disabled={busy} style={styles.link} />
          </>
        }
      >
        <View style={styles.form} onLayout={measure}>
          <View ref={fieldRef} collapsable={false}>
            <Input
              aria-label="Search by name or callsign"
              placeholder="Search by name or callsign"
              autoCapitalize="none"
              autoCorrect={false}
              clearButtonMode="while-editing"
              editable={!busy}
              value={query}
              onChangeText={choice.search}
              onFocus={measure}
            />
          </View>
          {choices.length > 0 ? (
            <ChoiceList
              choices={choices}
              chosenId={chosenId}
              disabled={busy || isSearching}
              onChoose={choice.pick}
            />
          ) : (
            <SmallText>
              {isSearching
                ? 'No matching locations. Try a name or callsign.'
                : 'No active locations available for this account.'}
            </SmallText>
          )}
          <PrimaryButton
            label={busy ? 'Opening…' : 'Next'}
            disabled={busy || isSearching || !chosenId}
            onPress={choice.next}
          />
        </View>
      </AuthFrame>
      {isSearching && box && (
        <LocationMatches
          matches={matchingLocations(choice.restaurants, query)}
          box={box}
          disabled={busy}
          onOpen={choice.open}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  form: { flexShrink: 1, gap: 12 },
  link: { paddingVertical: 8 },
});
