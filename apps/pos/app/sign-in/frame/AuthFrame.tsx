import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, { Easing, useAnimatedStyle } from 'react-native-reanimated';
import { SafeAreaView } from 'react-native-safe-area-context';
import { keepFormInSight } from '@/platform/liftContext';
import { KorvelLogo } from '@/ui/KorvelLogo';
import { KeyboardPreservingView } from '@/ui/modals/keyboardDismiss';
import { Text } from '@/ui/Text';
import { useGliding } from '@/ui/useGliding';

const LOGO_BAND_HEIGHT = 88;
const KEYBOARD_LIFT = -50;
const LIFT_TIMING = { duration: 240, easing: Easing.out(Easing.cubic) };

interface AuthFrameProps {
  title: string;
  description: string;
  children?: ReactNode;
  footer?: ReactNode;
  maxWidth?: number;
  descriptionMaxWidth?: number;
  /** Centres the column on the screen instead of hanging it from near the top. */
  verticallyCentered?: boolean;
  /** Lifts the column clear of the keyboard. */
  inputFocused?: boolean;
}

/** The look shared by every sign-in and set-up step. */
export function AuthFrame({
  title,
  description,
  children,
  footer,
  maxWidth = 300,
  descriptionMaxWidth = 240,
  verticallyCentered = false,
  inputFocused,
}: AuthFrameProps) {
  const lift = useGliding(inputFocused ? KEYBOARD_LIFT : 0, LIFT_TIMING);
  const lifted = useAnimatedStyle(() => ({ transform: [{ translateY: lift.get() }] }));
  // Were a press to take the focus away, the column would drop and the button slide from under the finger.
  const Column = inputFocused === undefined ? View : KeyboardPreservingView;

  return (
    <SafeAreaView style={styles.screen}>
      <View style={styles.logoBand}>
        <KorvelLogo />
      </View>
      <Animated.View style={[styles.form, verticallyCentered ? styles.centred : styles.hanging, lifted]}>
        <Column onFocus={keepFormInSight} style={[styles.column, { maxWidth }]}>
          <Text role="heading" size={20} weight="medium">
            {title}
          </Text>
          <Text
            color="secondaryText"
            lineHeight={21}
            style={[styles.description, { maxWidth: descriptionMaxWidth }]}
          >
            {description}
          </Text>
          <View style={styles.controls}>{children}</View>
          {footer && <View style={styles.footer}>{footer}</View>}
        </Column>
      </Animated.View>
    </SafeAreaView>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  logoBand: { height: LOGO_BAND_HEIGHT, alignItems: 'center', justifyContent: 'center' },
  form: { position: 'absolute', left: 48, right: 48, alignItems: 'center' },
  hanging: { top: '28%' },
  // A long list shrinks and scrolls, rather than push the title into the logo.
  centred: { top: LOGO_BAND_HEIGHT, bottom: LOGO_BAND_HEIGHT, justifyContent: 'center' },
  column: { width: '100%', flexShrink: 1 },
  description: { marginTop: 8 },
  controls: { marginTop: 24, flexShrink: 1 },
  footer: { marginTop: 12, flexDirection: 'row', justifyContent: 'space-between' },
});
