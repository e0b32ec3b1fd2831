import { useMemo } from 'react';
import { View } from 'react-native';
import { customerErrorMessage } from '@/lib/posErrorMessages';
import { useStore } from '@/lib/useStore';
import { useTill } from '@/session/view/useTill';
import { PrimaryButton } from '@/ui/buttons/PrimaryButton';
import { SettingsActionButton } from '@/ui/buttons/SettingsActionButton';
import { LoadingIndicator } from '@/ui/LoadingIndicator';
import { layout } from '@/ui/layout';
import { DismissibleError } from '@/ui/notices/DismissibleError';
import { ErrorText } from '@/ui/notices/ErrorText';
import { useRefreshEffect } from '@/ui/screens/screenEffects';
import { SETTINGS_MARGIN, SettingsPage } from '@/ui/settings/SettingsPage';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { createSettingsEditor, type SettingsEditor } from '../../data/settingsEditor';
import { DeliverySections } from './DeliverySections';

function Footer({ editor }: { editor: SettingsEditor }) {
  const styles = useStyles();
  const { held, saving, saved, error } = useStore(editor.state);
  const message = saved ? 'Delivery settings saved.' : held && customerErrorMessage(error);
  return (
    <View style={[layout.row, styles.footer]}>
      <View style={layout.shrink}>
        {message ? (
          <DismissibleError onDismiss={editor.dismissMessage}>
            <Text role="status" size={14} color={saved ? 'positiveColor' : 'negativeColor'}>
              {message}
            </Text>
          </DismissibleError>
        ) : null}
      </View>
      <View style={styles.button}>
        <PrimaryButton
          label={saving ? 'Saving…' : 'Save changes'}
          disabled={saving || !held}
          onPress={editor.save}
        />
      </View>
    </View>
  );
}

/** A location's online ordering: hours, delivery pricing and address lookup. Leaving the tab drops what is not saved. */
export function DeliverySettings() {
  const restaurantId = useTill().restaurant.id;
  const styles = useStyles();
  const editor = useMemo(() => createSettingsEditor(restaurantId), [restaurantId]);
  const { held, saving, error } = useStore(editor.state);
  useRefreshEffect(() => {
    void editor.load();
    return editor.leave;
  }, [editor]);

  return (
    <View style={layout.fill}>
      <SettingsPage>
        <ErrorText message={customerErrorMessage(error)} />
        {held && <DeliverySections {...held} editor={editor} disabled={saving} />}
        {!held && error !== '' && (
          <View style={[styles.button, styles.retry]}>
            <SettingsActionButton label="Retry" onPress={editor.load} />
          </View>
        )}
        {!held && error === '' && (
          <LoadingIndicator accessibilityLabel="Loading delivery settings" style={styles.spinner} />
        )}
      </SettingsPage>
      <Footer editor={editor} />
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  retry: { marginTop: 12 },
  spinner: { marginTop: 64 },
  footer: {
    justifyContent: 'space-between',
    gap: 24,
    marginHorizontal: SETTINGS_MARGIN,
    paddingVertical: 14,
    borderTopWidth: 1,
    borderTopColor: colors.tabHeaderBorder,
  },
  button: { width: 220 },
}));
