/*
 * Lays out a modal window with a backdrop, a sheet with its header at the top and an optional
 * keypad at the bottom. The caller owns the slide and must call its enter(); until then the sheet
 * stays above the window and the backdrop's opacity stays 0. The backdrop, the header's back
 * button and the modal itself all report to onDismiss, so the caller can refuse to close in one
 * place.
 */
import type { ComponentProps, ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import Animated from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { PosModal } from '@/ui/modals/PosModal';
import { usePosModalAppearance } from '@/ui/modals/posModalAppearance';
import { SessionToastStack } from '@/ui/notices/SessionToastStack';
import { Backdrop } from '../Backdrop';
import { ConfigurationModalHeader } from '../ConfigurationModalHeader';
import { type Slide, useSlideStyle } from '../useSlide';

interface TopSheetProps {
  slide: Slide;
  title: string;
  label: string;
  closeLabel: string;
  /** Gives the sheet its height. */
  style: ComponentProps<typeof Animated.View>['style'];
  onDismiss(): void;
  children: ReactNode;
  /** Lies at the bottom of the window. */
  keypad?: ReactNode;
}

/** A sheet that drops from the top of the window. It has a window of its own, so any view can host it. */
export function TopSheet({
  slide,
  title,
  label,
  closeLabel,
  style,
  onDismiss,
  children,
  keypad,
}: TopSheetProps) {
  const insets = useSafeAreaInsets();
  // The modal's own backdrop colour is left out of the sheet's look, because Backdrop is drawn
  // separately and fades with the slide.
  const { backdropColor: _, ...look } = usePosModalAppearance({ opaque: true });
  // A whole window height upwards hides the sheet at the start, however tall the caller makes it.
  const dropping = useSlideStyle(slide, -useWindowDimensions().height);
  return (
    <PosModal visible custom onClose={onDismiss}>
      <View style={[StyleSheet.absoluteFill, styles.window]}>
        <Backdrop opacity={slide.backdropOpacity} onPress={onDismiss} />
        <Animated.View role="dialog" aria-label={label} style={[look, styles.sheet, style, dropping]}>
          <ConfigurationModalHeader
            title={title}
            accessibilityLabel={closeLabel}
            onBack={onDismiss}
            topInset={insets.top}
            leftInset={insets.left}
            rightInset={insets.right}
            showBottomBorder={false}
          />
          {children}
        </Animated.View>
        {keypad}
      </View>
      <SessionToastStack />
    </PosModal>
  );
}

/**
 * With space-between, the first panel sits at the top and the keypad at the bottom without either
 * knowing the other's height.
 */
const styles = StyleSheet.create({
  window: { overflow: 'hidden', justifyContent: 'space-between' },
  sheet: {
    borderTopLeftRadius: 0,
    borderTopRightRadius: 0,
    borderBottomLeftRadius: 25,
    borderBottomRightRadius: 25,
  },
});
