import { CheckCircleIcon } from 'phosphor-react-native/src/icons/CheckCircle';
import { ClockIcon } from 'phosphor-react-native/src/icons/Clock';
import { LightningIcon } from 'phosphor-react-native/src/icons/Lightning';
import { View } from 'react-native';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { text } from '@/lib/looseValues';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import type { KitchenDetailRow } from '../../model/kitchenDetailRows';
import type { KitchenOrderItem } from '../../model/kitchenOrders';
import { nextPrepStatus, prepStatusLabels } from '../../model/prepStatus';
import { detailColor, prepColor, ticketSizes, WORKING_YELLOW } from './ticketLook';
import type { TicketPartProps } from './ticketProps';

/** A choice or a note, under an item or at the foot of the ticket. */
export function DetailLine({ row, focused }: { row: KitchenDetailRow; focused: boolean }) {
  const sizes = ticketSizes(focused);
  return (
    <Text
      size={sizes.note}
      weight={row.note ? 'italic' : 'regular'}
      lineHeight={sizes.noteLine}
      color={detailColor(useTheme())}
      style={{ marginLeft: row.depth * sizes.indent }}
    >
      {row.note ? `NOTE: ${row.text}` : row.text}
    </Text>
  );
}

export function TicketItem(props: TicketPartProps & { item: KitchenOrderItem }) {
  const { item, order, face, actions, draft, itemFilter, focused } = props;
  const styles = useStyles();
  const sizes = ticketSizes(focused);
  const color = prepColor(item.prepStatus, useTheme());
  const type = { size: sizes.item, lineHeight: sizes.itemLine, color };
  const besideFirstLine = [layout.centered, { height: sizes.itemLine }];

  const itemStatus = nextPrepStatus(item.prepStatus);
  const label = draft
    ? `Edit tab ${order.number}, ${item.title}`
    : `${item.title}: ${prepStatusLabels[item.prepStatus]}. Mark ${prepStatusLabels[itemStatus].toLowerCase()}`;

  function press() {
    if (draft) return draft.open(order.id);
    actions?.act({
      orderId: order.id,
      revision: order.revision,
      action: 'item_status',
      itemId: item.id,
      itemStatus,
    });
  }

  return (
    <Touchable
      aria-label={label}
      disabled={face.needsAcceptance}
      onPress={press}
      style={[
        styles.row,
        { paddingHorizontal: sizes.padding, paddingVertical: sizes.padding * (face.isQuickTab ? 0.5 : 0.85) },
        !face.isQuickTab && styles.divided,
        item.key === itemFilter && styles.highlighted,
      ]}
    >
      <Text {...type} weight="semibold" style={{ minWidth: sizes.item }}>
        {item.quantity}
      </Text>
      {item.urgent && (
        <View style={besideFirstLine}>
          <LightningIcon size={sizes.item} weight="fill" color={color} />
        </View>
      )}
      <View style={layout.fill}>
        <Text {...type} weight="medium">
          {item.title}
        </Text>
        <View style={item.prepStatus === 'ready' && styles.faded}>
          {item.details.map((row, index) => (
            <DetailLine key={index} row={row} focused={focused} />
          ))}
        </View>
      </View>
      {face.isQuickTab && item.totalMinor !== null && (
        <Text {...type}>{formatMinorCurrency(item.totalMinor, text(order.raw.currency) || undefined)}</Text>
      )}
      <View style={besideFirstLine}>
        {item.prepStatus === 'working' && (
          <ClockIcon size={sizes.icon} weight="fill" color={WORKING_YELLOW} />
        )}
        {item.prepStatus === 'ready' && <CheckCircleIcon size={sizes.icon} weight="fill" color={color} />}
      </View>
    </Touchable>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  row: { flexDirection: 'row', gap: 6 },
  divided: { borderBottomWidth: 1, borderColor: colors.actionDivider },
  highlighted: { backgroundColor: colors.subtleSurface },
  faded: { opacity: 0.4 },
}));
