// @vitest-environment jsdom
import { screen } from '@testing-library/react';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { expect, it } from 'vitest';
import { saveTestMode } from '@/backend/testModeStore';
import { renderUi } from '@/ui/testing/renderUi';
import { MethodPanel } from './MethodPanel';
import type { Charge } from './useCharge';

// Draws two panels side by side, one for a restaurant in test mode and one for another, so it also
// shows that the mode is kept per restaurant.
it('says at a till that was left in test mode that it records no sales', async () => {
  const charge = { stage: { name: 'methods' }, methods: ['Cash'], error: '' } as unknown as Charge;
  // Saved before the render, so that the panel finds the mode already set.
  await saveTestMode('practising', true);
  renderUi(
    <SafeAreaInsetsContext value={{ top: 0, right: 0, bottom: 0, left: 0 }}>
      {['practising', 'selling'].map((id) => (
        <MethodPanel key={id} restaurantId={id} total="£8.50" charge={charge} />
      ))}
    </SafeAreaInsetsContext>,
  );
  // Waits for the notice to come up, then expects exactly one; a second would mean that the other
  // restaurant had picked it up.
  expect(await screen.findAllByText(/^Test mode is on/)).toHaveLength(1);
});
