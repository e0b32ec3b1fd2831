import { StyleSheet, View } from 'react-native';
import { GlassSurface } from '@/ui/glass/GlassSurface';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import type { PosTransactionOrder } from '../../model/transaction';
import { dailyNumberText, orderSubtitle, orderTitle } from '../../model/transactionText';

const BADGE_SIZE = 40;

export function DailyOrder({ order, now }: { order: PosTransactionOrder; now: number }) {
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
        <Text size={13} color="secondaryText" numberOfLines={1}>
          {orderSubtitle(order, now)}
        </Text>
      </View>
    </>
  );
}

const styles = StyleSheet.create({ lines: { flex: 1, gap: 2, marginLeft: 12 } });
