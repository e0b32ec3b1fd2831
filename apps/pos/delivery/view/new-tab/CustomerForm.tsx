/*
 * Lays out the pickup or delivery panel and, when wanted, the postcode keypad below it. The phone
 * row is always present, and the other rows wait for the form to hold customer details. For a
 * delivery the address comes next, and the remaining rows appear only once it is confirmed. The
 * panel's height limit shrinks while the keypad is up, so the rows scroll above it.
 */
import { useRef } from 'react';
import { StyleSheet, type TextInput, useWindowDimensions, View } from 'react-native';
import { useStore } from '@/lib/useStore';
import { DragScrollView } from '@/platform/scrolling';
import { containTouches } from '@/ui/containTouches';
import { CustomerPhoneInput } from '@/ui/inputs/CustomerPhoneInput';
import { PostcodeKeypad } from '@/ui/keypads/PostcodeKeypad';
import { FADE_OUT_MS } from '@/ui/modals/formLook';
import { KeyboardPreservingView } from '@/ui/modals/keyboardDismiss';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { ResizingView } from '@/ui/modals/ResizingView';
import type { NewTabForm } from '../../data/new-tab/newTabForm';
import { isKeypadShown } from '../../data/new-tab/newTabState';
import { AddressRow } from './AddressRow';
import { AddressSuggestions } from './AddressSuggestions';
import { DeliveryRows, type DeliveryRowsProps, PickupRows } from './CustomerRows';
import { FadingRows } from './FadingRows';

/**
 * The height the panel starts from, when only the phone row is there.
 */
const PHONE_ROW_HEIGHT = 90;
const PANEL_BORDERS = 2;
/** The keypad, and the margins above and below the panel. */
const ROOM_FOR_KEYPAD = 400;

/**
 * One button serves two stages. Without details it looks up the customer, and with them it unlocks
 * the number to be changed. The presence of details therefore also decides whether the number
 * counts as confirmed.
 */
function PhoneRow({ form }: { form: NewTabForm }) {
  const { phone, busyKey, details } = useStore(form.state);
  const field = useRef<TextInput>(null);

  function changePhone() {
    form.changePhone();
    // The field takes the focus only once it is editable again.
    requestAnimationFrame(() => field.current?.focus());
  }

  return (
    <CustomerPhoneInput
      inputRef={field}
      phone={phone}
      onChange={form.typePhone}
      onContinue={details ? changePhone : form.lookUp}
      busy={busyKey !== null}
      confirmed={details !== null}
      actionLabel={details ? 'Change phone number' : 'Look up customer'}
    />
  );
}

/** The pickup or delivery panel, which grows row by row as the customer becomes known. */
export function CustomerForm(props: DeliveryRowsProps) {
  const { form } = props;
  const state = useStore(form.state);
  const { height } = useWindowDimensions();
  const hasKeypad = isKeypadShown(state);
  // In a window 800 high the panel may take 638, which is 80 percent less the borders. With the
  // keypad up it may take 398, because 400 is set aside first.
  const maxHeight = (hasKeypad ? height - ROOM_FOR_KEYPAD : height * 0.8) - PANEL_BORDERS;
  // Null until there are details, even if a panel has been chosen, so neither set of rows can show
  // before the customer is looked up.
  const rows = state.details && state.panel;

  // The top padding is halved with the keypad up to give the rows more room. Taps persist in the
  // scroll view so that a button works at the first touch while a field has the focus. Passing the
  // fade-out time as the shrink delay lets leaving rows fade before the panel closes over them.
  return (
    <View style={[styles.area, { paddingTop: hasKeypad ? 20 : 40 }]}>
      <PosModalPanel style={styles.panel}>
        <ResizingView maxHeight={maxHeight} fromHeight={PHONE_ROW_HEIGHT} shrinkDelayMs={FADE_OUT_MS}>
          <DragScrollView keyboardShouldPersistTaps="always">
            <PhoneRow form={form} />
            {rows === 'pickup' && <PickupRows form={form} />}
            {rows === 'delivery' && (
              <FadingRows>
                <AddressRow form={form} />
                {state.addressConfirmed && <DeliveryRows {...props} />}
                <AddressSuggestions form={form} />
              </FadingRows>
            )}
          </DragScrollView>
        </ResizingView>
      </PosModalPanel>
      {hasKeypad && (
        <KeyboardPreservingView {...containTouches()} style={styles.keypad}>
          <PostcodeKeypad disabled={state.busyKey !== null} onPress={form.address.pressKey} />
        </KeyboardPreservingView>
      )}
    </View>
  );
}

/**
 * The keypad is laid over the bottom edge and takes no space in the layout. The panel does not
 * yield to it by itself, which is why the height limit has to reserve the room.
 */
const styles = StyleSheet.create({
  area: { flex: 1, width: '100%', alignItems: 'center' },
  panel: { width: 560, maxWidth: '100%' },
  keypad: { position: 'absolute', right: 0, bottom: 0, left: 0 },
});
