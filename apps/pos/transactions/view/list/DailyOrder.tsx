/*
 * Draws an order as a numbered badge beside a title and a subtitle. The time comes through a
 * context that the list provides, and Subtitle is the one that reads it.
 */
import { createContext, useContext } from 'react';
import { StyleSheet, View } from 'react-native';
import { GlassSurface } from '@/ui/glass/GlassSurface';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import type { PosTransactionOrder } from '../../model/transaction';
import { dailyNumberText, orderSubtitle, orderTitle } from '../../model/transactionText';

const BADGE_SIZE = 40;

/** The list's clock. It reaches only the lines that say how long ago, so a tick redraws no row. */
export const ListClockContext = createContext(0);

/**
 * A component of its own because reading a context means rendering again when it changes. This way
 * that is one line of text, even inside a memoized row.
 */
function Subtitle({ order }: { order: PosTransactionOrder }) {
  return (
    <Text size={13} color="secondaryText" numberOfLines={1}>
      {orderSubtitle(order, useContext(ListClockContext))}
    </Text>
  );
}

export function DailyOrder({ order }: { order: PosTransactionOrder }) {
  // Longer numbers get smaller text: 3 characters stay at the cap of 15, since 52 / 3 is about
  // 17.3, while 4 give 13 and 5 give 10.4.
  const number = dailyNumberText(order);
  return (
    <>
      <GlassSurface width={BADGE_SIZE} height={BADGE_SIZE} borderRadius={10} glassEffect={0.3}>
        <View style={[layout.fill, layout.centered]}>
          <Text size={Math.min(15, 52 / number.length)} weight="medium" numberOfLines={1}>
            {number}
          </Text>
        </View>
      </GlassSurface>
      <View style={styles.lines}>
        <Text size={16} weight="medium" numberOfLines={1}>
          {orderTitle(order)}
        </Text>
        <Subtitle order={order} />
      </View>
    </>
  );
}

const styles = StyleSheet.create({ lines: { flex: 1, gap: 2, marginLeft: 12 } });
