/*
 * Hosts the creation of a tab, or the editing of its delivery details, in one modal. A single form
 * object is made on mounting and holds the state that the menu, the customer form and the notices
 * read. While the form has no panel the menu is shown, and choosing one there brings up the
 * customer form. The modal lends the form a few effects, such as closing and focusing the name
 * field, so the form itself needs no view.
 */
import { useEffect, useRef, useState } from 'react';
import { Keyboard, type TextInput } from 'react-native';
import { useStore } from '@/lib/useStore';
import type { DeliveryDetails, NewOrderType } from '@/tabs/model/tabTypes';
import { PosModal } from '@/ui/modals/PosModal';
import { useStableCallback } from '@/ui/useStableCallback';
import { type CreateTab, createNewTabForm } from '../../data/new-tab/newTabForm';
import { type CustomerPanel, isKeypadShown } from '../../data/new-tab/newTabState';
import { CustomerForm } from './CustomerForm';
import { NewTabNotices } from './NewTabNotices';
import { OrderTypeMenu } from './OrderTypeMenu';

interface CreateTabModalProps {
  restaurantId: string;
  currency: string;
  restaurantCountryCode?: string;
  onClose(): void;
  /** The modal waits for it, closes when it succeeds and shows its failure. */
  onCreate: CreateTab;
  /** The type of an open tab is being changed. */
  converting?: boolean;
  currentOrderType?: NewOrderType;
  /** Opens on these details, to edit them. */
  initialDeliveryDetails?: DeliveryDetails;
  /** Skips the menu. */
  initialOrderType?: CustomerPanel;
  initialPhone?: string;
  savedFulfillmentDetails?: DeliveryDetails;
}

function useNewTabForm(props: CreateTabModalProps) {
  const { restaurantId, restaurantCountryCode: countryCode, initialDeliveryDetails } = props;
  const nameField = useRef<TextInput>(null);
  // The form keeps the callbacks it was created with. Stable wrappers let it reach the ones from
  // the latest render, not those of the first.
  const onCreate = useStableCallback(props.onCreate);
  const onClose = useStableCallback(props.onClose);
  // The initializer runs once per mount, so later changes to the seed props have no effect. To
  // start on other details, the modal must be mounted anew.
  const [form] = useState(() => {
    // An explicit order type wins. Otherwise details to edit imply a delivery, and with neither
    // the panel stays undefined. Details to edit likewise come before the saved ones.
    const seed = {
      panel: props.initialOrderType ?? (initialDeliveryDetails && ('delivery' as const)),
      details: initialDeliveryDetails ?? props.savedFulfillmentDetails,
      phone: props.initialPhone,
      countryCode,
    };
    return createNewTabForm(restaurantId, seed, {
      onCreate,
      onClose,
      // Looks the ref up when called, since the name field is not mounted until an address has
      // been confirmed.
      focusName: () => nameField.current?.focus(),
      dismissKeyboard: () => Keyboard.dismiss(),
    });
  });
  // What `start` returns becomes the effect's cleanup, so the form's work ends with the modal.
  useEffect(() => form.start(), [form]);
  // The country is the one seed value kept up to date, as it may become known or change after the
  // form exists.
  useEffect(() => form.setCountry(countryCode), [form, countryCode]);
  return { form, nameField };
}

/** Where staff choose how an order is fulfilled and, for a pickup or delivery, who it is for. */
export function CreateTabModal(props: CreateTabModalProps) {
  const { currency, converting = false, currentOrderType, onClose } = props;
  const { form, nameField } = useNewTabForm(props);
  const hasPanel = useStore(form.state, (state) => state.panel !== null);
  const isEditing = props.initialDeliveryDetails !== undefined;

  // Works in two steps: while the postcode keypad is up, the first dismissal only puts it away,
  // and the next closes the modal. The state is read at the moment of the call, so a keypad opened
  // since the last render counts.
  function dismiss() {
    if (!isKeypadShown(form.state.get())) return onClose();
    form.address.setKeypadWanted(false);
    Keyboard.dismiss();
  }

  return (
    <PosModal visible onClose={dismiss}>
      {hasPanel ? (
        <CustomerForm form={form} currency={currency} isEditing={isEditing} nameField={nameField} />
      ) : (
        <OrderTypeMenu form={form} converting={converting} currentOrderType={currentOrderType} />
      )}
      <NewTabNotices form={form} isEditing={isEditing} converting={converting} />
    </PosModal>
  );
}
