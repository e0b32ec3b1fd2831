// @vitest-environment jsdom
import { fireEvent, screen } from '@testing-library/react';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { expect, it } from 'vitest';
import { storeSetup } from '@/session/data/deviceKeys';
import { patchSession, session } from '@/session/data/sessionStore';
import { selectRestaurant } from '@/session/data/signIn';
import type { Restaurant } from '@/session/model/account';
import { renderUi } from '@/ui/testing/renderUi';
import { DeviceNameScreen } from './DeviceNameScreen';

/**
 * Supplies zero insets straight through the context, as jsdom has no native insets to measure.
 */
const renderScreen = () =>
  renderUi(
    <SafeAreaInsetsContext value={{ top: 0, right: 0, bottom: 0, left: 0 }}>
      <DeviceNameScreen />
    </SafeAreaInsetsContext>,
  );

it('lets whoever took the wrong location return to the one that the device is set up for', async () => {
  // Two restaurants, because the screen offers the link only when there is another one to go to.
  // The ids are enough here, and the cast covers the other fields.
  const [harbour, hill] = [{ id: 'harbour' }, { id: 'hill' }] as [Restaurant, Restaurant];
  // Stores the setup for `harbour` alone, which makes `hill` the wrong location.
  await storeSetup(harbour.id, 'Front counter');
  patchSession({ restaurants: [harbour, hill] });
  await selectRestaurant(hill);
  renderScreen();
  fireEvent.click(screen.getByText('Change location'));
  // The press clears the selection asynchronously, so the test polls for null before it selects
  // again.
  await expect.poll(() => session.get().selectedRestaurant).toBeNull();
  await selectRestaurant(harbour);
  // True shows that the setup stored for `harbour` was found on the way back.
  expect(session.get().deviceSetupComplete).toBe(true);
});
