import { ScrollView, View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { Label } from '@/ui/inputs/FormControls';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { isClosed } from '../../model/booking';
import { endingOf } from '../../model/workspace/bookingMenu';
import { TRANSLUCENT_GROUND } from '../shared/bookingLook';
import { BookingFields } from './BookingFields';
import { type DetailProps, GuestRow, TableRow } from './detailRows';

const SYNC_TEXTS = {
  pending: 'Saved on this device · pending sync',
  blocked: 'This change needs attention before it can sync.',
};

function Footer({ row, busy, actions }: DetailProps) {
  const styles = useStyles();
  const ending = endingOf(row);
  return (
    <View style={[layout.row, styles.footer, busy && styles.dimmed]}>
      <Touchable
        disabled={busy}
        onPress={() => actions.onStatus(ending.status)}
        style={[layout.centered, styles.button, styles.destructive]}
      >
        <Label color="#FFFFFF" allowFontScaling={false}>
          {ending.label}
        </Label>
      </Touchable>
      {row.status !== 'seated' && (
        <Touchable disabled={busy} onPress={actions.onReschedule} style={[layout.centered, styles.button]}>
          <Label allowFontScaling={false}>Reschedule</Label>
        </Touchable>
      )}
    </View>
  );
}

/** The body of the reservation drawer. */
export function ReservationView(props: DetailProps) {
  const { row } = props;
  const styles = useStyles();
  return (
    <>
      <ScrollView
        style={layout.fill}
        contentContainerStyle={styles.content}
        showsVerticalScrollIndicator={false}
      >
        <GuestRow {...props} />
        <TableRow {...props} />
        <BookingFields {...props} />
        {row.sync_state && (
          <Text color="secondaryText" style={styles.sync}>
            {SYNC_TEXTS[row.sync_state]}
          </Text>
        )}
      </ScrollView>
      {!isClosed(row) && <Footer {...props} />}
    </>
  );
}

const useStyles = themedStyles(({ colors, mode }) => ({
  content: { paddingHorizontal: 24 },
  sync: { paddingVertical: 14 },
  footer: { gap: 10, paddingHorizontal: 24, paddingVertical: 12 },
  button: { flex: 1, height: 42, borderRadius: 24, backgroundColor: TRANSLUCENT_GROUND[mode] },
  destructive: { backgroundColor: colors.negativeColor },
  dimmed: { opacity: 0.4 },
}));
