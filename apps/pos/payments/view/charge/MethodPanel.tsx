/*
 * Offers the ways to pay beneath the total, with Cancel at the end. The methods and their order
 * come from the charge, and a press goes straight back to it through choose or back. Heading
 * aside, each part sits in a Staggered with its place in line, so they come in from the top down
 * and leave from the bottom up once the stage is 'closing'.
 */
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { HEADER_HEIGHT } from '@/item-config/model/editor/editorLayout';
import { useTestMode } from '@/session/view/useTestMode';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { ErrorText } from '@/ui/notices/ErrorText';
import { Text } from '@/ui/Text';
import { useShortWindow } from '@/ui/useShortWindow';
import { LAST_IN_LINE, Staggered } from './Staggered';
import type { Charge } from './useCharge';

/**
 * `total` is already formatted; the panel does no arithmetic on it.
 */
interface MethodPanelProps {
  restaurantId: string;
  total: string;
  charge: Charge;
}

export function MethodPanel({ restaurantId, total, charge }: MethodPanelProps) {
  const { top } = useSafeAreaInsets();
  // Looked up by restaurant, as one device can hold a different mode for each.
  const isTest = useTestMode(restaurantId);
  const { stage, busy } = charge;
  const exiting = stage.name === 'closing';
  const isShort = useShortWindow();
  // Shared by the methods and Cancel. `low` comes last so that its height of 58 beats the 68 of
  // `button` on a short window.
  const button = [layout.centered, styles.button, isShort && styles.low];
  // The amount has place 0 and the methods follow from 1, so the first method starts 50 ms after
  // the amount. Cancel has the fixed place LAST_IN_LINE and starts at 300 ms even when just one
  // method is offered. The error is shown here only in the 'methods' stage, because the steps and
  // modals show the same charge error themselves. While busy all buttons are disabled, but only
  // the methods are dimmed.
  return (
    <View style={[layout.fill, { paddingTop: top }]}>
      <View style={[layout.centered, styles.heading]}>
        <Text role="heading" size={16} weight="medium">
          Create charge
        </Text>
        {/* The banner that says so lies beneath this screen. */}
        {isTest && (
          <Text size={14} color="negativeColor">
            Test mode is on. Switch it off in Settings to record sales.
          </Text>
        )}
      </View>
      <View style={[layout.fill, layout.centered, styles.body]}>
        <Staggered index={0} exiting={exiting} style={styles.amount}>
          <Text
            size={isShort ? 56 : 72}
            weight="medium"
            align="center"
            numberOfLines={1}
            adjustsFontSizeToFit
          >
            {total}
          </Text>
          {stage.name === 'methods' && <ErrorText message={charge.error} style={styles.error} />}
        </Staggered>
        {charge.methods.map((method, position) => (
          <Staggered key={method} index={position + 1} exiting={exiting}>
            <Touchable
              aria-label={`Pay by ${method}`}
              disabled={busy}
              onPress={() => charge.choose(method)}
              style={[button, busy && styles.waiting]}
            >
              <Text size={32} weight="medium">
                {method}
              </Text>
            </Touchable>
          </Staggered>
        ))}
        <Staggered index={LAST_IN_LINE} exiting={exiting}>
          <Touchable aria-label="Cancel charge" disabled={busy} onPress={charge.back} style={button}>
            <Text size={22} weight="medium" color="negativeColor">
              Cancel
            </Text>
          </Touchable>
        </Staggered>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  heading: { height: HEADER_HEIGHT },
  body: { paddingHorizontal: 24, paddingBottom: 24 },
  amount: { marginBottom: 28, maxWidth: '100%' },
  error: { alignSelf: 'center', maxWidth: 520 },
  button: { width: 320, height: 68 },
  low: { height: 58 },
  waiting: { opacity: 0.4 },
});
