import { StyleSheet, View } from 'react-native';
import { FULLY_ROUNDED, layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { withAlpha } from '@/ui/theme/withAlpha';
import type { DeliveryDetails } from '../model/tabTypes';
import { tabItemStyles } from './tabStyles';

function CustomerBadge({ customerGroup, customerStatus }: DeliveryDetails) {
  const { colors } = useTheme();
  const isVip = customerGroup === 'vip';
  if (!isVip && !customerStatus) return null;
  const isKnown = isVip || customerStatus === 'returning';
  const color = isKnown ? colors.returningCustomerColor : colors.positiveColor;
  const statusLabel = isKnown ? 'Returning customer' : 'New customer';
  return (
    <View style={[styles.badge, { backgroundColor: withAlpha(color, 0.14) }]}>
      <Text size={13} weight="medium" color={color}>
        {isVip ? 'VIP' : statusLabel}
      </Text>
    </View>
  );
}

export function CustomerDetails({ details, maxLines }: { details: DeliveryDetails; maxLines?: number }) {
  const { name, phone, address, instructions, customerStatus, customerGroup } = details;
  return (
    <View style={tabItemStyles.lineCopy}>
      {Boolean(name || customerStatus || customerGroup === 'vip') && (
        <View style={[layout.row, styles.heading]}>
          {name ? (
            <Text size={16} weight="medium" numberOfLines={1} style={layout.shrink}>
              {name}
            </Text>
          ) : null}
          <CustomerBadge {...details} />
        </View>
      )}
      {Object.entries({ phone, address, instructions }).map(([field, text]) =>
        text ? (
          <Text key={field} color="secondaryText" lineHeight={19} numberOfLines={maxLines}>
            {text}
          </Text>
        ) : null,
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  heading: { gap: 8, justifyContent: 'space-between' },
  badge: { borderRadius: FULLY_ROUNDED, paddingHorizontal: 9, paddingVertical: 3 },
});
