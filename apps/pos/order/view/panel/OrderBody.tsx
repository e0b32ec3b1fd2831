import { CallBellIcon } from 'phosphor-react-native/src/icons/CallBell';
import { StyleSheet, View } from 'react-native';
import { customerErrorMessage } from '@/lib/posErrorMessages';
import { isTableTicket, type Tab } from '@/tabs/model/tab';
import { TinySpinner } from '@/ui/buttons/TinySpinner';
import { layout } from '@/ui/layout';
import { DismissibleError } from '@/ui/notices/DismissibleError';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { OrderLines } from './OrderLines';
import { PanelMessage } from './PanelMessage';
import type { PanelProps } from './panelProps';

function emptyWords(tab: Tab | null) {
  if (!tab) return { title: 'No active tab', text: 'Create or bring up a tab to start an order.' };
  const noun = isTableTicket(tab) ? 'ticket' : 'tab';
  return {
    title: `This ${noun} is empty`,
    text: `This is where your items will show\nup as you add them to this ${noun}.`,
  };
}

interface OrderBodyProps extends PanelProps {
  currency: string;
  selectedTabItemId: string | null;
}

export function OrderBody({ order, status, actions, currency, selectedTabItemId }: OrderBodyProps) {
  const { colors } = useTheme();

  if (status.loading && order.tabItems.length === 0 && !status.leaseTrouble) {
    return (
      <View style={[layout.fill, layout.centered]}>
        <TinySpinner color={colors.loadingIndicator} />
      </View>
    );
  }
  // Behind the lease overlay it could not be dismissed.
  const error = status.error && !status.leaseTrouble && (
    <DismissibleError onDismiss={actions.onErrorDismiss} style={styles.error}>
      <Text role="alert" color="negativeColor" lineHeight={21}>
        {customerErrorMessage(status.error)}
      </Text>
    </DismissibleError>
  );
  // Staff who did not see their dishes beneath it would ring them up again.
  if (order.tabItems.length > 0) {
    return (
      <>
        {error}
        <OrderLines
          key={order.tab?.id}
          lines={order.tabItems}
          currency={currency}
          selectedId={selectedTabItemId}
          disabled={status.editBlocked}
          onPress={actions.onLinePress}
        />
      </>
    );
  }
  if (error) return error;
  if (status.leaseTrouble) return null;
  return (
    <PanelMessage
      icon={<CallBellIcon size={44} weight="light" color={colors.secondaryText} />}
      {...emptyWords(order.tab)}
    />
  );
}

const styles = StyleSheet.create({
  error: { paddingLeft: 15, paddingVertical: 10 },
});
