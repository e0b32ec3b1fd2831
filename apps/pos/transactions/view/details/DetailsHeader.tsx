import { ArrowLeftIcon } from 'phosphor-react-native/src/icons/ArrowLeft';
import { XIcon } from 'phosphor-react-native/src/icons/X';
import { View } from 'react-native';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import type { TransactionDetail } from '../../model/transaction';
import { dateTimeText, formatOrderNumber } from '../../model/transactionText';
import { IconButton } from '../controls/IconButton';

interface DetailsHeaderProps {
  detail: TransactionDetail;
  onBack?(): void;
  onClose(): void;
}

export function DetailsHeader({ detail, onBack, onClose }: DetailsHeaderProps) {
  const styles = useStyles();
  const { order, reference } = detail.row;
  return (
    <View style={[layout.row, styles.header]}>
      {onBack && <IconButton label="Back to previous details" Icon={ArrowLeftIcon} onPress={onBack} />}
      <View style={[styles.titles, !onBack && styles.indented]}>
        <Text role="heading" selectable size={18} weight="semibold">
          {detail.order ? `Order ${formatOrderNumber(order.orderNumber)}` : 'Transaction'}
        </Text>
        <Text selectable size={13} color="secondaryText" numberOfLines={2}>
          {detail.order ? `Placed ${dateTimeText(order.placedAt, order.locale)}` : reference}
        </Text>
      </View>
      <IconButton label="Close details" Icon={XIcon} onPress={onClose} />
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  header: {
    paddingHorizontal: 8,
    paddingVertical: 16,
    borderBottomWidth: 1,
    borderColor: colors.elevatedDivider,
  },
  titles: { flex: 1, gap: 3 },
  indented: { marginLeft: 12 },
}));
