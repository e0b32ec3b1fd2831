/*
 * Shows the location's receipt logo and lets the user choose another or go back to the website
 * logo. The logo, whether it is custom and whether the device is offline come from the store of
 * one choice object. The buttons act on that object, and the view redraws when its store changes.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from '@/lib/useStore';
import { Picture } from '@/platform/Picture';
import { layout } from '@/ui/layout';
import { DismissibleError } from '@/ui/notices/DismissibleError';
import { useScreenRefreshActive } from '@/ui/screens/screenVisibility';
import { Text } from '@/ui/Text';
import { createLogoChoice } from '../../data/set-up/logoChoice';
import { PageButton } from '../controls/buttons';
import { Hint } from '../controls/texts';
import { PrintingSection } from './PrintingSection';

export function ReceiptLogo({ restaurantId }: { restaurantId: string }) {
  const isShown = useScreenRefreshActive();
  // Made once for each mount, so a different restaurantId takes effect only when the component is
  // mounted anew.
  const [choice] = useState(() => createLogoChoice(restaurantId));
  const { logo, custom, offline } = useStore(choice.store);
  // Watches only while the screen is shown. What watch returns becomes the effect's cleanup, run
  // on hiding or unmounting.
  useEffect(() => (isShown ? choice.watch() : undefined), [isShown, choice]);

  // Offline, a line about the last synced logo takes the place of this text.
  const source = custom ? 'Custom receipt logo · synced with dashboard' : 'Using the website logo';
  return (
    <PrintingSection
      title="Receipt logo"
      description="Shared with dashboard Settings → Printing and every POS for this location. The website logo is used unless you choose a separate receipt logo."
    >
      {logo !== null && (
        <View role="img" aria-label="Receipt logo preview" style={styles.paper}>
          <Picture uri={logo} width="100%" height={100} />
        </View>
      )}
      <View style={[layout.row, styles.buttons]}>
        <PageButton
          label={logo ? 'Change receipt logo' : 'Choose receipt logo'}
          action={choice.chooseFromLibrary}
        />
        {custom && <PageButton label="Use website logo" action={choice.backToWebsiteLogo} />}
      </View>
      <DismissibleError>
        <Text size={14}>{offline ? 'Offline — showing the last synced receipt logo.' : source}</Text>
      </DismissibleError>
      <Hint>
        Use a PNG or JPG under 450 KB, ideally black artwork on white or transparent background. Around
        300–600 pixels wide is enough.
      </Hint>
    </PrintingSection>
  );
}

/**
 * The paper's white is fixed instead of taken from the theme, so the logo is previewed on the
 * colour of a receipt.
 */
const styles = StyleSheet.create({
  paper: { padding: 16, borderRadius: 10, backgroundColor: '#FFFFFF' },
  buttons: { flexWrap: 'wrap', gap: 10 },
});
