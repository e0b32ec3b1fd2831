/*
 * Lays out a side panel of header, content and optional footer, and moves it by a transform.
 * `useDrawerSlide` owns the opening and closing and gives back `progress`, which drives the
 * transform, and `dismiss`, which the header and a footer function share. Every close started from
 * inside therefore takes the same path to `onBack`.
 */
import type { ReactNode } from 'react';
import { ScrollView, type StyleProp, View, type ViewStyle } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { layout } from '../layout';
import { themedStyles } from '../theme/themedStyles';
import { DrawerHeader, type DrawerHeaderProps } from './DrawerHeader';
import { POS_SIDE_DRAWER_WIDTH } from './drawerMotion';
import { type DrawerSlideProps, useDrawerSlide } from './useDrawerSlide';

interface PosSideDrawerProps extends DrawerSlideProps, DrawerHeaderProps {
  width?: number;
  style?: StyleProp<ViewStyle>;
  scrollable?: boolean;
  contentContainerStyle?: StyleProp<ViewStyle>;
  /**
   * A function receives `dismiss`, so that a button in the footer can close with the exit
   * animation instead of removing the drawer at once.
   */
  footer?: ReactNode | ((drawer: { dismiss(): void }) => ReactNode);
  children?: ReactNode;
}

/** The full-height panel that slides in from its parent's right edge. Its owner removes it in `onBack`. */
export function PosSideDrawer(props: PosSideDrawerProps) {
  // These defaults hold for this component alone. The hook gets the props as they came and has its
  // own default for `animated`, which must stay the same as this one.
  const { width = POS_SIDE_DRAWER_WIDTH, animated = true, scrollable = true, footer, children } = props;
  const styles = useStyles();
  const { progress, dismiss } = useDrawerSlide(props);
  // Progress 0 puts the panel one full width to the right, 1 puts it in place: at 0.25 a panel of
  // 350 is shifted by 262.5. Unanimated, it stays at 0 whatever the progress. The result comes
  // last in the frame's styles, so a transform in `style` cannot replace the slide.
  const slide = useAnimatedStyle(() => ({
    transform: [{ translateX: animated ? width * (1 - progress.value) : 0 }],
  }));
  const contentStyle = [styles.content, props.contentContainerStyle];

  return (
    <Animated.View style={[styles.frame, { width }, props.style, slide]}>
      <DrawerHeader {...props} onDismiss={dismiss} />
      {scrollable ? (
        <ScrollView
          style={layout.fill}
          contentContainerStyle={contentStyle}
          showsVerticalScrollIndicator={false}
          keyboardShouldPersistTaps="handled"
        >
          {children}
        </ScrollView>
      ) : (
        <View style={[layout.fill, contentStyle]}>{children}</View>
      )}
      {!!footer && (
        <View style={styles.footer}>{typeof footer === 'function' ? footer({ dismiss }) : footer}</View>
      )}
    </Animated.View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  frame: {
    position: 'absolute',
    top: 0,
    right: 0,
    bottom: 0,
    zIndex: 10000,
    backgroundColor: colors.background,
  },
  content: { paddingHorizontal: 10 },
  footer: { height: 65, justifyContent: 'center', paddingHorizontal: 10 },
}));
