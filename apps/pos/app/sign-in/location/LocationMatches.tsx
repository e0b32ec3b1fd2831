/*
 * Draws search results as a scrolling list at a place that the parent has measured. A row shows a
 * location's name, friendly id and whereabouts, and a press hands the whole location to `onOpen`.
 * It keeps no state, and an empty list leaves one line of text in the same box.
 */
import { ScrollView, View } from 'react-native';
import type { Restaurant } from '@/session/model/account';
import { whereabouts } from '@/session/model/locationChoices';
import { Pressable } from '@/ui/buttons/Pressable';
import { KeyboardPreservingView } from '@/ui/modals/keyboardDismiss';
import { SmallText, Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import type { DropdownBox } from './model/dropdownBox';

interface LocationMatchesProps {
  matches: Restaurant[];
  /**
   * Goes into the container's style as it is, so its offsets count from the parent view. The edge
   * it sets, `top` or `bottom`, stays put while the list grows away from it.
   */
  box: DropdownBox;
  disabled: boolean;
  onOpen(location: Restaurant): void;
}

/** The search results, floating over the screen. */
export function LocationMatches({ matches, box, disabled, onOpen }: LocationMatchesProps) {
  // The box's `maxHeight` includes the container's 1-wide border at top and bottom, so the scroll
  // view gets 2 less: 330 leaves 328. Taps persist while the keyboard is up, so the first tap on a
  // row opens it and isn't spent on closing the keyboard. `filter(Boolean)` drops a missing name
  // or id, which would leave a stray comma in the spoken label.
  const styles = useStyles();
  return (
    <KeyboardPreservingView style={[styles.dropdown, box]}>
      <ScrollView
        accessibilityLabel="Matching restaurants"
        bounces={false}
        keyboardShouldPersistTaps="always"
        style={{ maxHeight: box.maxHeight - 2 }}
        contentContainerStyle={styles.list}
      >
        {matches.map((location) => (
          <Pressable
            key={location.id}
            role="button"
            aria-label={[location.name, location.friendlyId, 'open location'].filter(Boolean).join(', ')}
            disabled={disabled}
            onPress={() => onOpen(location)}
            style={({ pressed }) => [styles.match, pressed && styles.pressed]}
          >
            <View style={styles.firstLine}>
              <Text weight="medium" numberOfLines={1} style={styles.name}>
                {location.name}
              </Text>
              <Text size={13} color="secondaryText" style={styles.callsign}>
                {location.friendlyId}
              </Text>
            </View>
            <SmallText numberOfLines={1}>{whereabouts(location)}</SmallText>
          </Pressable>
        ))}
        {matches.length === 0 && <SmallText style={styles.empty}>No matching restaurants.</SmallText>}
      </ScrollView>
    </KeyboardPreservingView>
  );
}

/**
 * `zIndex` puts the list above its siblings and `elevation` does so on Android. Hidden overflow
 * clips the rows to the rounded corners.
 */
const useStyles = themedStyles(({ colors }) => ({
  dropdown: {
    position: 'absolute',
    zIndex: 30,
    elevation: 8,
    overflow: 'hidden',
    borderWidth: 1,
    borderRadius: 11,
    borderColor: colors.elevatedBorder,
    backgroundColor: colors.secondaryBackground,
  },
  list: { padding: 4 },
  match: { minHeight: 65, gap: 3, borderRadius: 6, paddingHorizontal: 13, paddingVertical: 12 },
  pressed: { backgroundColor: colors.primaryBackground },
  firstLine: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  name: { flex: 1 },
  callsign: { fontFamily: 'monospace' },
  empty: { padding: 12 },
}));
