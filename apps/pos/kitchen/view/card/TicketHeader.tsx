/*
 * Draws the coloured top of a card: the title with its buttons, then the clock and order type
 * unless it is a quick tab. In the grid the whole header is a touch target that opens a draft or
 * puts a ticket in focus. That target lies beneath the rows, so these must let touches through
 * except where a button sits.
 */
import { LightningIcon } from 'phosphor-react-native/src/icons/Lightning';
import { WarningCircleIcon } from 'phosphor-react-native/src/icons/WarningCircle';
import { StyleSheet, View } from 'react-native';
import Animated from 'react-native-reanimated';
import { Pressable } from '@/ui/buttons/Pressable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { useReducedMotion } from '@/ui/useReducedMotion';
import { CornerButton, UnpaidBadge } from './HeaderButtons';
import { TicketClock } from './TicketClock';
import { headerColors, ticketSizes, ticketTransition } from './ticketLook';
import type { TicketPartProps } from './ticketProps';

const FOCUS_HEIGHT = 144;
const QUICK_TAB_TITLE_SIZE = 15;

/** A title that is too long loses the end of its words, never the number that the kitchen calls it by. */
function Title({ face, focused, color }: TicketPartProps & { color: string }) {
  // The smaller size is for quick tabs in the grid; in focus mode they use the same title size as
  // other tickets.
  const size = face.isQuickTab && !focused ? QUICK_TAB_TITLE_SIZE : ticketSizes(focused).title;
  // Splits off a number at the very end: "Table 4 #12" gives "Table 4" and " #12", while "Table 4"
  // leaves the number empty. The words match lazily, since a greedy match would swallow the
  // number. Only the words may shrink, which is what keeps the number whole.
  const [, words, number = ''] = /^(.*?)( ?#\d+)?$/.exec(face.title) ?? [];
  return (
    <View style={[layout.row, layout.shrink, styles.untouchable]}>
      <Text size={size} weight="semibold" color={color} numberOfLines={1} style={layout.shrink}>
        {words}
      </Text>
      <Text size={size} weight="semibold" color={color} style={styles.whole}>
        {number}
      </Text>
    </View>
  );
}

function StatusRows({
  order,
  face,
  draft,
  timezone = 'UTC',
  focused,
  color,
}: TicketPartProps & { color: string }) {
  const sizes = ticketSizes(focused);
  // A draft has the word "Draft" in place of the clock, so no timer runs for it. Both rows ignore
  // touches, which then land on the header's own target beneath them.
  return (
    <>
      <View style={[styles.row, styles.untouchable]}>
        {draft ? (
          <>
            <WarningCircleIcon size={sizes.clock + 2} color={color} />
            <Text size={sizes.clock} color={color}>
              Draft
            </Text>
          </>
        ) : (
          <TicketClock
            order={order}
            color={color}
            timezone={timezone}
            fading={face.fading}
            pending={face.needsAcceptance}
            focused={focused}
          />
        )}
      </View>
      <View style={[styles.row, layout.centered, styles.untouchable]}>
        {face.isFlagged && (
          // A bare icon is squeezed when the words beside it wrap.
          <View>
            <LightningIcon size={sizes.type} weight="fill" color={color} />
          </View>
        )}
        <Text size={sizes.type} weight="medium" color={color} align="center" style={layout.shrink}>
          {face.typeLine}
        </Text>
      </View>
    </>
  );
}

export function TicketHeader(props: TicketPartProps) {
  const { order, face, actions, draft, focused } = props;
  const { background, ink } = headerColors(face, Boolean(draft), useTheme());
  const transition = ticketTransition(useReducedMotion());
  const sizes = ticketSizes(focused);

  // The touch target must remain the first child: later siblings are drawn above it, which lets
  // the badge and the corner button receive their own presses. In focus mode it is absent, as
  // there is nothing further to open, and the minimum height gives the larger header its room.
  return (
    <Animated.View
      style={[
        styles.header,
        { padding: sizes.padding, minHeight: focused ? FOCUS_HEIGHT : undefined },
        { backgroundColor: background, transitionProperty: 'backgroundColor', ...transition },
      ]}
    >
      {/* Beneath the rows and not around them: a screen reader cannot reach a button inside a button. */}
      {!focused && (
        <Pressable
          role="button"
          aria-label={draft ? `Edit ${face.spokenTitle}` : `Open ${face.spokenTitle} in focus mode`}
          onPress={() => (draft ? draft.open(order.id) : actions?.onFocus(order.id))}
          style={StyleSheet.absoluteFill}
        />
      )}
      <View style={[styles.row, styles.withButtons]}>
        <Title {...props} color={ink} />
        <UnpaidBadge {...props} />
        <CornerButton {...props} color={ink} />
      </View>
      {!face.isQuickTab && <StatusRows {...props} color={ink} />}
    </Animated.View>
  );
}

/**
 * The row with buttons uses box-none, so its empty parts pass touches down while its children
 * still take them. With none, as on the title and status rows, the children would be unreachable
 * as well.
 */
const styles = StyleSheet.create({
  header: { justifyContent: 'space-between', gap: 5 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  whole: { flexShrink: 0 },
  withButtons: { pointerEvents: 'box-none' },
  untouchable: { pointerEvents: 'none' },
});
