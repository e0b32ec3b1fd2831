// @vitest-environment jsdom
import { screen } from '@testing-library/react';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { expect, it } from 'vitest';
import { patchSession } from '@/app/session/data/sessionStore';
import { renderUi } from '@/ui/testing/renderUi';
import { DeviceNameScreen } from './DeviceNameScreen';

it.each([
  ['nothing to a new device', '', ''],
  ['its name at this location to one that comes back', 'Hill bar', 'Front counter'],
])('offers %s', (_, deviceName, offered) => {
  const activeRegister = { id: 'r', restaurantId: 'harbour', registerNumber: 1, name: 'Front counter' };
  patchSession({ deviceName, activeRegister });
  renderUi(
    <SafeAreaInsetsContext value={{ top: 0, right: 0, bottom: 0, left: 0 }}>
      <DeviceNameScreen />
    </SafeAreaInsetsContext>,
  );
  expect(screen.getByRole<HTMLInputElement>('textbox').value).toBe(offered);
});
