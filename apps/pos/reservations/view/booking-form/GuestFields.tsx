/*
 * Draws a booking's guest details as a column of text inputs described by one table, so that a row
 * is added, moved or changed there and not in the markup. The values live in the caller's draft:
 * an edit goes out as a partial with one key, and the new text comes back through the draft prop.
 */
import { ConfettiIcon } from 'phosphor-react-native/src/icons/Confetti';
import { EnvelopeSimpleIcon } from 'phosphor-react-native/src/icons/EnvelopeSimple';
import { NotePencilIcon } from 'phosphor-react-native/src/icons/NotePencil';
import { UserIcon } from 'phosphor-react-native/src/icons/User';
import { WarningIcon } from 'phosphor-react-native/src/icons/Warning';
import { PanelField, type PanelFieldProps } from '@/ui/inputs/PanelField';
import type { BookingDraft } from '../../model/bookingDraft';

interface Field extends PanelFieldProps {
  field: 'guest_name' | 'guest_email' | 'allergies' | 'occasion' | 'notes';
}

const FIELDS: Field[] = [
  { field: 'guest_name', Icon: UserIcon, placeholder: 'Enter name' },
  {
    field: 'guest_email',
    Icon: EnvelopeSimpleIcon,
    placeholder: 'Email',
    inputMode: 'email',
    autoCapitalize: 'none',
  },
  { field: 'allergies', Icon: WarningIcon, placeholder: 'Allergies', multiline: true },
  { field: 'occasion', Icon: ConfettiIcon, placeholder: 'Special occasion' },
  { field: 'notes', Icon: NotePencilIcon, placeholder: 'Notes', multiline: true },
];

interface GuestFieldsProps {
  draft: BookingDraft;
  readOnly: boolean;
  onChange(fields: Partial<BookingDraft>): void;
}

export function GuestFields({ draft, readOnly, onChange }: GuestFieldsProps) {
  // The field name is split off because it serves three times: as the key, as the property read
  // and as the one written. Typing in the last row calls onChange({ notes: text }).
  return FIELDS.map(({ field, ...input }) => (
    <PanelField
      key={field}
      {...input}
      value={draft[field]}
      onChangeText={(text) => onChange({ [field]: text })}
      readOnly={readOnly}
    />
  ));
}
