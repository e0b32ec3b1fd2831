import { StyleSheet, View } from 'react-native';
import { useStore } from '@/lib/useStore';
import { containTouches } from '@/ui/containTouches';
import type { Notice } from '@/ui/notices/notice';
import { PosToastStack } from '@/ui/notices/PosToastStack';
import type { NewTabForm } from '../../data/new-tab/newTabForm';
import { isNameRequired } from '../../data/new-tab/newTabState';

const BELOW_PHONE_ROW = 144;

interface NewTabNoticesProps {
  form: NewTabForm;
  isEditing: boolean;
  converting: boolean;
}

function failureTitle({ isEditing, converting }: NewTabNoticesProps): string {
  if (isEditing) return 'Delivery details not saved';
  return converting ? 'Order type not changed' : 'Could not open tab';
}

export function NewTabNotices(props: NewTabNoticesProps) {
  const { form } = props;
  const state = useStore(form.state);
  const title = isNameRequired(state) ? 'Customer name required' : failureTitle(props);
  const notices: Notice[] = [
    { id: -state.attempts, kind: 'error', title, message: state.error },
    { id: 2, kind: 'error', title: 'Delivery quote failed', message: state.quoteError, size: 'large' },
    { id: 3, kind: 'error', title: 'Could not find addresses', message: state.searchError },
    { id: 4, kind: 'error', title: 'Address lookup unavailable', message: state.settingsError },
  ];
  // A message about the phone number must not cover it.
  const topOffset = state.panel && !state.details ? BELOW_PHONE_ROW : undefined;
  return (
    // A tap on a toast is no tap outside the panel.
    <View {...containTouches()} style={styles.layer}>
      <PosToastStack topOffset={topOffset} notices={notices.filter(({ message }) => message)} />
    </View>
  );
}

const styles = StyleSheet.create({
  layer: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0, pointerEvents: 'box-none' },
});
