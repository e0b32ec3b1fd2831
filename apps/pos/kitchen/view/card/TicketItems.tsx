import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { DragScrollView } from '@/platform/scrolling';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useMeasuredSize } from '@/ui/useMeasuredSize';
import { DetailLine, TicketItem } from './TicketItem';
import { ticketSizes } from './ticketLook';
import type { TicketPartProps } from './ticketProps';

/** Scrolls in focus mode. In a grid it is cut off instead, and says whether anything is. */
export function TicketItems({
  onOverflow,
  ...props
}: TicketPartProps & { onOverflow(overflows: boolean): void }) {
  const { order, face, focused } = props;
  const [visible, measureVisible] = useMeasuredSize();
  const [content, measureContent] = useMeasuredSize();
  const overflows = visible.height > 0 && content.height > visible.height + 1;
  useEffect(() => onOverflow(overflows), [onOverflow, overflows]);

  const lines = (
    <>
      {/* First, since it may be an allergy, and a long ticket is cut off at its foot. */}
      {order.note !== '' && (
        <View style={{ padding: ticketSizes(focused).padding }}>
          <DetailLine row={{ text: order.note, note: true, depth: 0 }} focused={focused} />
        </View>
      )}
      {order.items.map((item) => (
        <TicketItem {...props} key={item.id} item={item} />
      ))}
    </>
  );
  if (focused) return <DragScrollView style={layout.fill}>{lines}</DragScrollView>;

  return (
    <View onLayout={measureVisible} style={styles.cutOff}>
      <View onLayout={measureContent} style={styles.unbounded}>
        {lines}
      </View>
      {face.isQuickTab && order.items.length === 0 && (
        <View style={[layout.decoration, layout.centered]}>
          <Text color="secondaryText">Quick tab empty</Text>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  cutOff: { flex: 1, overflow: 'hidden' },
  // Out of the flow, so that it is measured at its full height.
  unbounded: { position: 'absolute', top: 0, left: 0, right: 0 },
});
