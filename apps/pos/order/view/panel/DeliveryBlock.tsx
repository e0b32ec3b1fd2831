import { useEffect, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { DeliveryDetails } from '@/delivery/model/tabTypes';
import { createTimer } from '@/lib/timer';
import { tabItemStyles } from '@/tables/view/tabStyles';
import { FULLY_ROUNDED, layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { withAlpha } from '@/ui/theme/withAlpha';
import { useRowStyles } from './rowStyles';

/** Bridges the moment between the finger's lifting and the editor's opening. */
const AFTERGLOW_MS = 80;
/** Long instructions must leave room for the order and its checkout. The editor shows them whole. */
const MAX_DETAIL_LINES = 4;

interface DeliveryBlockProps {
  details: DeliveryDetails;
  /** Given for deliveries; a pickup's customer cannot be edited. */
  onEdit?(): void;
  disabled: boolean;
  isEditing: boolean;
}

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

export function DeliveryBlock({ details, onEdit, disabled, isEditing }: DeliveryBlockProps) {
  const rowStyles = useRowStyles();
  const [isPressed, setPressed] = useState(false);
  const [afterglow] = useState(createTimer);
  useEffect(() => afterglow.cancel, [afterglow]);

  return (
    <View style={rowStyles.row}>
      {onEdit ? (
        <Pressable
          role="button"
          aria-label="Edit delivery details"
          disabled={disabled}
          onPress={onEdit}
          onPressIn={() => {
            afterglow.cancel();
            setPressed(true);
          }}
          onPressOut={() => afterglow.start(AFTERGLOW_MS, () => setPressed(false))}
          style={[tabItemStyles.lineItemButton, (isPressed || isEditing) && rowStyles.highlighted]}
        >
          <CustomerDetails details={details} maxLines={MAX_DETAIL_LINES} />
        </Pressable>
      ) : (
        <View style={tabItemStyles.lineItemButton}>
          <CustomerDetails details={details} />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  heading: { gap: 8, justifyContent: 'space-between' },
  badge: { borderRadius: FULLY_ROUNDED, paddingHorizontal: 9, paddingVertical: 3 },
});
