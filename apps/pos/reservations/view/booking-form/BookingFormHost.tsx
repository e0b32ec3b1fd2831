import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated';
import { useKeyboardHeight } from '@/platform/keyboardHeight';
import { FADE_OUT_MS } from '@/ui/modals/formLook';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { ResizingView } from '@/ui/modals/ResizingView';
import { useShortWindow } from '@/ui/useShortWindow';

const MARGIN = 20;
const GUEST_STEP_TOP = 60;
const PHONE_ENTRY_HEIGHT = 92;
const PANEL_BORDERS = 2;

export const BELOW_PHONE_ENTRY = GUEST_STEP_TOP + PHONE_ENTRY_HEIGHT + 12;

interface BookingFormHostProps {
  /** The contact step hangs from the top, so that it stays put as it grows. */
  guest?: boolean;
  /** Of the panel while it is not the contact step's. */
  opacity?: SharedValue<number>;
  toasts: ReactNode;
  onClose(): void;
  children: ReactNode;
}

/** The modal around a booking form: one panel that follows its content and stays clear of the keyboard. */
export function BookingFormHost({ guest = false, opacity, toasts, onClose, children }: BookingFormHostProps) {
  const { height } = useWindowDimensions();
  const isShort = useShortWindow();
  const keyboardHeight = useKeyboardHeight();
  const fading = useAnimatedStyle(() => ({ opacity: guest ? 1 : (opacity?.get() ?? 1) }));
  const room = height - keyboardHeight - MARGIN - (guest ? GUEST_STEP_TOP : MARGIN);
  // A small tablet has just enough room for the whole contact step, its button included.
  const maxHeight = (guest && !isShort ? Math.min(room, height * 0.8) : room) - PANEL_BORDERS;
  const motion = guest && { fromHeight: PHONE_ENTRY_HEIGHT - PANEL_BORDERS, shrinkDelayMs: FADE_OUT_MS };

  return (
    <PosModal visible onClose={onClose}>
      <View style={[styles.area, guest && styles.fromTop, { marginBottom: keyboardHeight }]}>
        <Animated.View style={[styles.panel, fading]}>
          {/* It shrinks to clear the keyboard by itself, and so must not rise first. */}
          <PosModalPanel key={guest ? 'guest' : 'slots'} onFocus={undefined}>
            <ResizingView maxHeight={maxHeight} {...motion}>
              {children}
            </ResizingView>
          </PosModalPanel>
        </Animated.View>
      </View>
      {toasts}
    </PosModal>
  );
}

const styles = StyleSheet.create({
  area: { flex: 1, width: '100%', padding: MARGIN, alignItems: 'center', justifyContent: 'center' },
  fromTop: { justifyContent: 'flex-start', paddingTop: GUEST_STEP_TOP },
  panel: { width: '100%', maxWidth: 560 },
});
