import { ArrowUUpLeftIcon } from 'phosphor-react-native/src/icons/ArrowUUpLeft';
import { CheckCircleIcon } from 'phosphor-react-native/src/icons/CheckCircle';
import { CircleHalfIcon } from 'phosphor-react-native/src/icons/CircleHalf';
import { ClockIcon } from 'phosphor-react-native/src/icons/Clock';
import { WarningCircleIcon } from 'phosphor-react-native/src/icons/WarningCircle';
import { XCircleIcon } from 'phosphor-react-native/src/icons/XCircle';
import { View } from 'react-native';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import type { ColorName } from '@/ui/theme/colors';
import { useTheme } from '@/ui/theme/useTheme';
import { titleCase } from '../../model/transactionText';

interface Look {
  Icon: typeof ClockIcon;
  tone: ColorName;
  label?: string;
}

const GOOD: Look = { Icon: CheckCircleIcon, tone: 'succeededColor' };
const BAD: Look = { Icon: XCircleIcon, tone: 'failedColor' };
const WAITING: Look = { Icon: ClockIcon, tone: 'primaryText' };

const LOOKS: Record<string, Look> = {
  succeeded: GOOD,
  dispute_won: GOOD,
  accepted: GOOD,
  delivered: GOOD,
  success_cash_due: { ...GOOD, label: 'Success · Cash due' },
  disputed: { ...BAD, Icon: WarningCircleIcon },
  failed: BAD,
  dispute_lost: BAD,
  declined: BAD,
  cancelled: BAD,
  // The provider's spelling: a payment that was called off, which is nobody's fault.
  canceled: { ...BAD, tone: 'primaryText' },
  refunded: { Icon: ArrowUUpLeftIcon, tone: 'refundedColor' },
  partially_refunded: { ...WAITING, Icon: CircleHalfIcon },
};

const CASH_DUE_LABELS: Record<string, string> = { pickup: 'Pay on collection', delivery: 'Pay on delivery' };

function lookOf(status: string, orderType = ''): Look {
  const label = status === 'success_cash_due' && CASH_DUE_LABELS[orderType];
  return label ? { Icon: ClockIcon, tone: 'secondaryText', label } : (LOOKS[status] ?? WAITING);
}

interface TransactionStatusProps {
  /** A payment's display status, or an order's status. */
  status: string;
  orderType?: string;
  fontSize?: number;
  iconSize?: number;
}

export function TransactionStatus({
  status,
  orderType,
  fontSize = 14,
  iconSize = 16,
}: TransactionStatusProps) {
  const { colors } = useTheme();
  const { Icon, tone, label = titleCase(status) } = lookOf(status, orderType);
  const color = colors[tone];
  return (
    <View
      style={[
        layout.row,
        layout.shrink,
        { gap: (fontSize * 6) / 14, opacity: status === 'pending' ? 0.5 : 1 },
      ]}
    >
      <Icon
        style={{ flexShrink: 0 }}
        size={iconSize}
        color={color}
        weight={status === 'refunded' ? 'bold' : 'fill'}
      />
      <Text size={fontSize} weight="medium" color={color} numberOfLines={2} style={layout.shrink}>
        {label}
      </Text>
    </View>
  );
}
