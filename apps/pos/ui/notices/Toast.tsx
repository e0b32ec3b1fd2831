import { memo, useEffect, useState } from 'react';
import { useWindowDimensions } from 'react-native';
import Animated, {
  cancelAnimation,
  Easing,
  interpolate,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { GlassSurface } from '../glass/GlassSurface';
import { textScale } from '../textScale';
import { useTheme } from '../theme/useTheme';
import { isPersistent, type Notice } from './notice';
import { SwipeDismissToast } from './SwipeDismissToast';
import { FoldedToast, ToastBody } from './ToastBody';

const SHOWN_MS = 3900;
const ENTRANCE = { duration: 300, easing: Easing.out(Easing.cubic) };
const EXIT = { duration: 300, easing: Easing.in(Easing.cubic) };
const WINDOW_MARGINS = 32;
/** Time to read it before it gives the screen beneath back. */
const FOLDED_AFTER_MS = 8_000;
/** Half the height of a message of one line, which makes that a pill. */
const SMALL_RADIUS = 32;

/** A place at the window's edge where a folded notice covers nothing. */
export type NoticeDock = Record<'right' | 'bottom' | 'maxWidth', number>;

const ROOM_FOR_TITLE = 120;

export const messageKeyOf = ({ title, message }: Notice) => `${title}\n${message ?? ''}`;

/** Enters with each new message; unless persistent, leaves again and then reports the message as gone. */
function useToastMotion(messageKey: string, persistent: boolean, onGone: (messageKey: string) => void) {
  const presence = useSharedValue(0);

  useEffect(() => {
    presence.value = withTiming(1, ENTRANCE);
    const leave = () => {
      presence.value = withTiming(0, EXIT, (finished) => {
        if (finished) scheduleOnRN(onGone, messageKey);
      });
    };
    const exit = persistent ? undefined : setTimeout(leave, SHOWN_MS);
    return () => {
      clearTimeout(exit);
      cancelAnimation(presence);
    };
  }, [presence, messageKey, persistent, onGone]);

  return useAnimatedStyle(() => ({
    opacity: presence.value,
    transform: [
      { translateY: interpolate(presence.value, [0, 1], [-24, 0]) },
      { scale: interpolate(presence.value, [0, 1], [0.98, 1]) },
    ],
  }));
}

/** A lasting notice shrinks to its title once it can have been read. */
function useFolding(messageKey: string, lasting = false) {
  const [foldedKey, setFoldedKey] = useState<string | null>(null);
  const isFolded = lasting && foldedKey === messageKey;
  useEffect(() => {
    if (!lasting || isFolded) return;
    const fold = setTimeout(() => setFoldedKey(messageKey), FOLDED_AFTER_MS);
    return () => clearTimeout(fold);
  }, [messageKey, lasting, isFolded]);
  return { isFolded, unfold: () => setFoldedKey(null) };
}

export const Toast = memo(function Toast({ notice, dock }: { notice: Notice; dock?: NoticeDock }) {
  const { colors, mode } = useTheme();
  const window = useWindowDimensions();
  const [dismissedKey, setDismissedKey] = useState<string | null>(null);
  const messageKey = messageKeyOf(notice);
  const persistent = isPersistent(notice);
  const { isFolded, unfold } = useFolding(messageKey, notice.lasting);
  const motion = useToastMotion(messageKey, persistent, setDismissedKey);
  if (dismissedKey === messageKey) return null;

  const maxWidth = Math.min((persistent ? 440 : 360) * textScale(), window.width - WINDOW_MARGINS);
  const borderRadius = persistent && !isFolded ? 25 : SMALL_RADIUS;
  const isLight = mode === 'light';
  const dismiss = () => {
    setDismissedKey(messageKey);
    notice.onDismiss?.();
  };

  return (
    <SwipeDismissToast
      messageKey={messageKey}
      onDismiss={dismiss}
      style={isFolded && dock ? { position: 'absolute', ...dock } : { maxWidth }}
    >
      {/* Backed like the layer it blurs, so that the screen's text never shows through where blur is missing. */}
      <Animated.View style={[{ borderRadius, backgroundColor: colors.background }, motion]}>
        <GlassSurface
          fitContent
          blurIntensity={35}
          borderRadius={borderRadius}
          angle={-78.75}
          glassEffect={isLight ? 1 : 0.2}
          style={isLight && { backgroundColor: colors.glassBackground }}
        >
          {isFolded ? (
            <FoldedToast
              notice={notice}
              hasTitle={!dock || dock.maxWidth >= ROOM_FOR_TITLE}
              onUnfold={unfold}
            />
          ) : (
            <ToastBody notice={notice} persistent={persistent} onClose={dismiss} />
          )}
        </GlassSurface>
      </Animated.View>
    </SwipeDismissToast>
  );
});
