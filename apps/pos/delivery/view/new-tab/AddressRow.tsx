/*
 * Renders the delivery address field in one of three forms: read-only until the settings load, a
 * postcode entry, or free typing of an address. In postcode mode the text and cursor live in the
 * form's state, because an on-screen keypad edits them as well as the field. The row also takes
 * the focus when an address is awaited, and again when the mode changes.
 */
import { MapPinIcon } from 'phosphor-react-native/src/icons/MapPin';
import { useEffect, useRef } from 'react';
import { Keyboard, type TextInput, type TextInputProps } from 'react-native';
import { useStore } from '@/lib/useStore';
import { PanelField } from '@/ui/inputs/PanelField';
import type { NewTabForm } from '../../data/new-tab/newTabForm';
import { isPostcodeMode, type NewTabState } from '../../data/new-tab/newTabState';
import { MAX_POSTCODE_ENTRY } from '../../model/postcodeEntry';

const LOADING: TextInputProps = { 'aria-label': 'Delivery lookup', placeholder: 'Loading…', readOnly: true };

const PLACES: TextInputProps = {
  'aria-label': 'Delivery address',
  placeholder: 'Start typing address',
  autoCapitalize: 'words',
  autoCorrect: true,
  enterKeyHint: 'done',
};

function postcodeField({ address }: NewTabForm, state: NewTabState): TextInputProps {
  // The system keyboard is kept down because focusing this field asks for the postcode keypad
  // instead.
  const field: TextInputProps = {
    'aria-label': 'Delivery postcode',
    placeholder: 'Enter postcode',
    showSoftInputOnFocus: false,
    autoCapitalize: 'characters',
    autoCorrect: false,
    enterKeyHint: 'search',
    submitBehavior: 'submit',
    onFocus: () => address.setKeypadWanted(true),
    onSubmitEditing: address.searchAgain,
  };
  // Once confirmed, the field shows the address from the details rather than the search text.
  // Selecting it all on focus lets the next entry replace it whole.
  if (state.addressConfirmed) return { ...field, selectTextOnFocus: true };
  // The cursor is controlled too, so that a key pressed on the keypad acts where the user last
  // placed it. Moves made in the field are reported back for the same reason.
  return {
    ...field,
    value: state.searchText,
    maxLength: MAX_POSTCODE_ENTRY,
    selection: state.cursor,
    onSelectionChange: ({ nativeEvent }) => address.moveCursor(nativeEvent.selection),
  };
}

export function AddressRow({ form }: { form: NewTabForm }) {
  const state = useStore(form.state);
  const field = useRef<TextInput>(null);
  const byPostcode = isPostcodeMode(state);
  // False until the settings arrive, since the mode is not settled and the field is read-only
  // before then.
  const awaitsAddress = state.settings !== null && !state.addressConfirmed;

  useEffect(() => {
    if (!awaitsAddress) return;
    // The keypad takes the place of the keyboard that the phone number was typed on.
    // A field that is being typed in keeps its focus, or the next keys would be lost.
    if (byPostcode && !field.current?.isFocused()) Keyboard.dismiss();
    // Focus waits for the next frame, after the changes made in this pass. The cleanup cancels it,
    // so a field that no longer awaits an address does not grab the focus late.
    const frame = requestAnimationFrame(() => field.current?.focus());
    return () => cancelAnimationFrame(frame);
  }, [awaitsAddress, byPostcode]);

  const lookup = byPostcode ? postcodeField(form, state) : PLACES;
  // The lookup props are spread last, so in postcode mode their `value` and `maxLength` replace
  // the address and the limit of 200 set before them.
  return (
    <PanelField
      ref={field}
      Icon={MapPinIcon}
      value={state.details?.address ?? ''}
      onChangeText={form.address.changeDeliveryAddress}
      maxLength={200}
      {...(state.settings ? lookup : LOADING)}
    />
  );
}
