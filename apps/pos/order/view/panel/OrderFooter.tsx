import type { Icon } from 'phosphor-react-native';
import { ClockCountdownIcon } from 'phosphor-react-native/src/icons/ClockCountdown';
import { FlowArrowIcon } from 'phosphor-react-native/src/icons/FlowArrow';
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { GlassButton } from '@/ui/buttons/GlassButton';
import { PosButton } from '@/ui/buttons/PosButton';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { isInFlux, type PanelProps } from './panelProps';

const BUTTON_HEIGHT = 50;

interface SideActionProps {
  icon: Icon;
  label: string;
  onPress(): void;
  disabled: boolean;
}

const SideAction = memo(function SideAction({ icon: Glyph, label, onPress, disabled }: SideActionProps) {
  const { colors } = useTheme();
  return (
    <GlassButton
      fill
      aria-label={label}
      onPress={onPress}
      disabled={disabled}
      backgroundColor={colors.itemCardBackground}
      paintContainerBackground={false}
      borderRadius={12}
      blurIntensity={0}
      glassEffect={0.3}
      style={styles.side}
    >
      <View style={[styles.sideContent, disabled && styles.disabled]}>
        <Glyph size={20} color={colors.iconColor} />
        <Text weight="medium">{label}</Text>
      </View>
    </GlassButton>
  );
});

export const OrderFooter = memo(function OrderFooter(props: PanelProps & { currency: string }) {
  const { order, status, actions, currency } = props;
  const hasLines = order.tabItems.length > 0;
  const canMove = order.tab?.fulfillmentType === 'quick_tab';
  const canFire = order.tab?.fulfillmentType === 'dine_in';
  if (!order.tab || !(hasLines || canMove)) return null;
  const total = formatMinorCurrency(order.totalMinor, currency);
  const checkout = status.unread
    ? { label: 'Opening…' }
    : { label: status.busy ? 'Saving…' : 'Checkout', value: total, accessibilityLabel: `Checkout ${total}` };

  // While the order is still being claimed, a press counts and waits for that.
  const canCheckOut = !status.busy && !status.unread && !status.leaseTrouble;

  return (
    <View style={styles.footer}>
      {(canMove || canFire) && (
        <View style={styles.row}>
          {canMove && (
            <SideAction
              icon={FlowArrowIcon}
              label="Move tab"
              onPress={actions.onMoveQuickTab}
              disabled={isInFlux(status)}
            />
          )}
          {canFire && (
            <SideAction
              icon={ClockCountdownIcon}
              label="Fire order"
              onPress={actions.onFireOrder}
              disabled={isInFlux(status) || !hasLines}
            />
          )}
        </View>
      )}
      {hasLines && (
        <View style={styles.row}>
          <PosButton {...checkout} onPress={actions.onCheckoutPress} disabled={!canCheckOut} />
        </View>
      )}
    </View>
  );
});

const styles = StyleSheet.create({
  footer: { gap: 10 },
  row: { flexDirection: 'row', height: BUTTON_HEIGHT, gap: 10 },
  side: { flexBasis: 0 },
  sideContent: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  disabled: { opacity: 0.4 },
});
