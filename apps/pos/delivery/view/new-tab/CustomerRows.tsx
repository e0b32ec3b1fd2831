/*
 * Supplies the rows that complete a pickup or a delivery once the customer is known. Text edits go
 * straight to the form's details and come back through the store, so the rows hold no state of
 * their own. A pickup needs little more than its button, while a delivery adds instructions and
 * the cost. Both end by asking the form to create the tab, and the button shows as busy while the
 * form is.
 */
import { NotePencilIcon } from 'phosphor-react-native/src/icons/NotePencil';
import { UserIcon } from 'phosphor-react-native/src/icons/User';
import type { ComponentProps, Ref } from 'react';
import { type TextInput, View } from 'react-native';
import { useStore } from '@/lib/useStore';
import { PanelSubmitButton } from '@/ui/buttons/PanelSubmitButton';
import { PanelField, type PanelFieldProps } from '@/ui/inputs/PanelField';
import { SIDE_PADDING, useFormStyles } from '@/ui/modals/formLook';
import type { NewTabForm } from '../../data/new-tab/newTabForm';
import { isNameRequired } from '../../data/new-tab/newTabState';
import { CostRow } from './CostRow';
import { FadingRows } from './FadingRows';

/**
 * The caller's props are spread first, so they can set labels, the ref and focus handling but
 * cannot replace the value or the change handler that bind the field to the form.
 */
function NameRow({ form, ...field }: { form: NewTabForm } & Partial<PanelFieldProps>) {
  return (
    <PanelField
      {...field}
      Icon={UserIcon}
      value={useStore(form.state, (state) => state.details?.name ?? '')}
      onChangeText={(name) => form.editDetails({ name })}
      maxLength={200}
      autoCapitalize="words"
    />
  );
}

function SubmitRow(button: ComponentProps<typeof PanelSubmitButton>) {
  return (
    <View style={[useFormStyles().divided, { padding: SIDE_PADDING }]}>
      <PanelSubmitButton {...button} />
    </View>
  );
}

/**
 * The name is optional here and there is no fee to wait for, so only a busy form holds the button
 * back.
 */
export function PickupRows({ form }: { form: NewTabForm }) {
  const isBusy = useStore(form.state, (state) => state.busyKey !== null);
  return (
    <FadingRows>
      <NameRow form={form} aria-label="Customer name (optional)" placeholder="Name (optional)" />
      <SubmitRow label="Open pickup tab" busy={isBusy} onPress={() => form.create('pickup')} />
    </FadingRows>
  );
}

export interface DeliveryRowsProps {
  form: NewTabForm;
  currency: string;
  isEditing: boolean;
  /**
   * Comes from `CreateTabModal`, whose form uses the same ref to move the focus to the name.
   */
  nameField: Ref<TextInput>;
}

/** What follows a confirmed address. */
export function DeliveryRows({ form, currency, isEditing, nameField }: DeliveryRowsProps) {
  const state = useStore(form.state);
  // A required name changes the label and placeholder and marks the field invalid. It does not
  // hold back the button, which waits only for the fee.
  const needsName = isNameRequired(state);
  // The name and the instructions are typed on the system keyboard, so focusing either one
  // withdraws the postcode keypad that the address field asked for.
  const closeKeypad = () => form.address.setKeypadWanted(false);
  // The submit button waits while the fee is null or its quote has failed, so a delivery is not
  // opened from here without a known cost. A fee of 0 is known and does not hold it back. The same
  // button saves when existing details are being edited, and only its label differs.
  return (
    <FadingRows>
      <NameRow
        form={form}
        ref={nameField}
        aria-label={needsName ? 'Customer name, required' : 'Customer name'}
        placeholder={needsName ? 'Enter name (required)' : 'Enter name'}
        invalid={needsName}
        onFocus={closeKeypad}
      />
      <PanelField
        Icon={NotePencilIcon}
        placeholder="Delivery instructions"
        hint="Floor, doorcode intercom etc."
        value={state.details?.instructions ?? ''}
        onChangeText={(instructions) => form.editDetails({ instructions })}
        onFocus={closeKeypad}
        maxLength={2000}
        multiline
      />
      <CostRow form={form} currency={currency} />
      <SubmitRow
        label={isEditing ? 'Save delivery details' : 'Open delivery tab'}
        busy={state.busyKey !== null}
        waiting={state.deliveryFee === null || state.quoteError !== ''}
        onPress={() => form.create('delivery')}
      />
    </FadingRows>
  );
}
