/*
 * Shows the addresses a search has found and, below them, the state of the search. Both parts read
 * the same form state and can be visible together, as when a new search runs while earlier results
 * remain. Pressing a row hands the suggestion to the form, which owns what follows.
 */
import { MapPinIcon } from 'phosphor-react-native/src/icons/MapPin';
import { useWindowDimensions, View } from 'react-native';
import { clamp } from '@/lib/clamp';
import { useStore } from '@/lib/useStore';
import { DragScrollView } from '@/platform/scrolling';
import { Pressable } from '@/ui/buttons/Pressable';
import { LoadingIndicator } from '@/ui/LoadingIndicator';
import { layout } from '@/ui/layout';
import { ROW_ICON_SIZE, SIDE_PADDING, useFormStyles } from '@/ui/modals/formLook';
import { KeyboardPreservingView } from '@/ui/modals/keyboardDismiss';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import type { NewTabForm } from '../../data/new-tab/newTabForm';
import { isKeypadShown, isPostcodeMode } from '../../data/new-tab/newTabState';
import { FadingRows } from './FadingRows';

/**
 * Serves both as the least height of a row and as the floor for the list, so at least one plain
 * row stays visible in a low window.
 */
const ROW_HEIGHT = 47;
const MAX_LIST_HEIGHT = 280;

function SuggestionList({ form }: { form: NewTabForm }) {
  const { colors } = useTheme();
  const { row, divided } = useFormStyles();
  const styles = useStyles();
  const state = useStore(form.state);
  const { height } = useWindowDimensions();
  // What the window leaves for the list once the other content and the keypad have their share. At
  // a height of 800 this is 220 with the keypad, and 460 without it, which is then cut to 280. At
  // 600 with the keypad it is 20, raised to 47.
  const room = isKeypadShown(state) ? height - 580 : height * 0.8 - 180;

  // Taps persist so that the first touch on a row chooses it while a keyboard is open, instead of
  // being spent on closing the keyboard. Rows are disabled during a search, so a result about to
  // be replaced cannot be chosen. The credit line is left out in postcode mode.
  return (
    <KeyboardPreservingView style={divided}>
      <DragScrollView
        nestedScrollEnabled
        keyboardShouldPersistTaps="always"
        style={{ maxHeight: clamp(room, ROW_HEIGHT, MAX_LIST_HEIGHT) }}
      >
        {state.suggestions.map((suggestion) => (
          <Pressable
            key={suggestion.placeId}
            role="button"
            aria-label={suggestion.text}
            disabled={state.searchBusy}
            onPress={() => form.address.chooseAddress(suggestion)}
            style={({ pressed }) => [row, styles.compact, pressed && styles.pressed]}
          >
            <View style={styles.pin}>
              <MapPinIcon size={18} color={colors.secondaryText} />
            </View>
            <Text numberOfLines={2} style={layout.fill}>
              {suggestion.text}
            </Text>
          </Pressable>
        ))}
      </DragScrollView>
      {!isPostcodeMode(state) && (
        <Text size={12} color="secondaryText" align="right" style={styles.credit}>
          Powered by Google
        </Text>
      )}
    </KeyboardPreservingView>
  );
}

/** The addresses found, and how the search stands. */
export function AddressSuggestions({ form }: { form: NewTabForm }) {
  const { divided } = useFormStyles();
  const styles = useStyles();
  const { suggestions, searchBusy, searchError, searched } = useStore(form.state);
  // Separates an empty list before any search, which shows nothing, from an empty list after one,
  // which shows `No addresses found`. The `searched` flag makes the difference, and a running
  // search shows the indicator in place of that text.
  const hasFound = suggestions.length > 0;
  return (
    <>
      {hasFound && (
        <FadingRows>
          <SuggestionList form={form} />
        </FadingRows>
      )}
      {(searchBusy || searchError !== '' || (searched && !hasFound)) && (
        <FadingRows>
          <View style={[layout.centered, divided, styles.compact]}>
            {searchBusy && <LoadingIndicator />}
            {!searchBusy && !searchError && <Text color="secondaryText">No addresses found</Text>}
          </View>
        </FadingRows>
      )}
    </>
  );
}

/**
 * `compact` is shared by the suggestions and the status row, so swapping one for the other keeps
 * the same least height.
 */
const useStyles = themedStyles(({ colors }) => ({
  compact: { minHeight: ROW_HEIGHT, paddingVertical: 6 },
  pressed: { backgroundColor: colors.subtleSurface },
  pin: { width: ROW_ICON_SIZE, alignItems: 'center' },
  credit: { paddingHorizontal: SIDE_PADDING, paddingBottom: 10 },
}));
