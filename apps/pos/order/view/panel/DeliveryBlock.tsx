import { useEffect, useState } from 'react';
import { View } from 'react-native';
import { createTimer } from '@/lib/timer';
import type { DeliveryDetails } from '@/tabs/model/tabTypes';
import { CustomerDetails } from '@/tabs/view/CustomerDetails';
import { tabItemStyles } from '@/tabs/view/tabStyles';
import { Pressable } from '@/ui/buttons/Pressable';
import { useShortWindow } from '@/ui/useShortWindow';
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

export function DeliveryBlock({ details, onEdit, disabled, isEditing }: DeliveryBlockProps) {
  const rowStyles = useRowStyles();
  const maxLines = useShortWindow() ? 1 : MAX_DETAIL_LINES;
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
          <CustomerDetails details={details} maxLines={maxLines} />
        </Pressable>
      ) : (
        <View style={tabItemStyles.lineItemButton}>
          <CustomerDetails details={details} />
        </View>
      )}
    </View>
  );
}
