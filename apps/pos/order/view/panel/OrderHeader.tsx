import type { Icon } from 'phosphor-react-native';
import { PlusIcon } from 'phosphor-react-native/src/icons/Plus';
import { ReceiptIcon } from 'phosphor-react-native/src/icons/Receipt';
import { TrashIcon } from 'phosphor-react-native/src/icons/Trash';
import { UsersIcon } from 'phosphor-react-native/src/icons/Users';
import { memo } from 'react';
import { View } from 'react-native';
import { isTableTicket, type Tab } from '@/tabs/model/tab';
import { TinySpinner } from '@/ui/buttons/TinySpinner';
import { Touchable, type TouchableProps } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { LayoutWheel } from '@/ui/wheels/LayoutWheel';
import { Dimmed } from './Dimmed';
import { isInFlux, type PanelProps } from './panelProps';

export const PANEL_HEADER_HEIGHT = 60;
const GUEST_COUNTS = Array.from({ length: 100 }, (_, index) => String(index + 1));

type OrderHeaderProps = Omit<PanelProps, 'order'> & { tab: Tab | null; title: string };

function HeaderButton({
  icon: Glyph,
  faded,
  busy,
  children,
  ...press
}: TouchableProps & { icon: Icon; faded?: boolean; busy?: boolean }) {
  const styles = useStyles();
  const { colors } = useTheme();
  return (
    <Touchable {...press} aria-busy={busy} style={styles.button}>
      <View style={[layout.row, styles.buttonContent, faded && styles.faded]}>
        {busy ? (
          <TinySpinner size={22} color={colors.iconColor} />
        ) : (
          <Glyph size={22} color={colors.iconColor} />
        )}
        {children}
      </View>
    </Touchable>
  );
}

const renderGuestCount = (count: string) => (
  <Text size={17} weight="medium">
    {count}
  </Text>
);

function TableControls({ tab, status, actions }: Omit<OrderHeaderProps, 'title'> & { tab: Tab }) {
  const styles = useStyles();
  const { colors } = useTheme();
  return (
    <>
      <HeaderButton
        icon={ReceiptIcon}
        aria-label="Open table tickets"
        busy={status.openingTable}
        onPress={actions.onTicketsPress}
      >
        {renderGuestCount(String(tab.ticketCount))}
      </HeaderButton>
      <View style={styles.divider} />
      <UsersIcon size={22} color={colors.iconColor} style={styles.guestsIcon} />
      <LayoutWheel
        // A wheel still gliding when the ticket changes must not count the next table's guests.
        key={tab.id}
        label="PAX"
        width={50}
        values={GUEST_COUNTS}
        value={String(tab.guestCount)}
        renderValue={renderGuestCount}
        onChange={(count) => actions.onGuestCountChange(Number(count))}
        disabled={isInFlux(status) || status.guestCountSaving}
      />
      <View style={[styles.divider, styles.afterWheel]} />
    </>
  );
}

export const OrderHeader = memo(function OrderHeader({ tab, title, status, actions }: OrderHeaderProps) {
  const styles = useStyles();
  const isOutOfReach = status.leaseTrouble !== null;
  return (
    <View style={[layout.row, styles.header]}>
      <Dimmed when={isOutOfReach} style={[layout.row, layout.fill]}>
        <Touchable
          aria-label="Change order type"
          onPress={actions.onChangeOrderType}
          disabled={!tab || isInFlux(status)}
          style={styles.title}
        >
          <Text size={18} weight="medium" numberOfLines={2}>
            {title}
          </Text>
        </Touchable>
        {tab && isTableTicket(tab) && <TableControls tab={tab} status={status} actions={actions} />}
      </Dimmed>
      {/* Whatever keeps staff from this order, they must still be able to take the next one. */}
      <HeaderButton icon={PlusIcon} aria-label="Open a new tab" onPress={actions.onNewTab} />
      {tab && !isTableTicket(tab) && (
        <Dimmed when={isOutOfReach} style={layout.row}>
          <View style={styles.divider} />
          <HeaderButton
            icon={TrashIcon}
            aria-label="Void tab"
            onPress={actions.onVoidTab}
            disabled={isInFlux(status)}
            faded={status.loading || status.busy}
          />
        </Dimmed>
      )}
    </View>
  );
});

const useStyles = themedStyles(({ colors }) => ({
  header: { height: PANEL_HEADER_HEIGHT, borderBottomWidth: 1, borderColor: colors.tabHeaderBorder },
  title: { flex: 1, height: PANEL_HEADER_HEIGHT, justifyContent: 'center', paddingLeft: 15 },
  button: { minWidth: 52, height: PANEL_HEADER_HEIGHT, alignItems: 'center', justifyContent: 'center' },
  buttonContent: { gap: 6, paddingHorizontal: 10 },
  faded: { opacity: 0.4 },
  divider: { width: 1, height: 22, backgroundColor: colors.tabHeaderBorder },
  guestsIcon: { marginLeft: 10, marginRight: 4 },
  afterWheel: { marginLeft: 8 },
}));
