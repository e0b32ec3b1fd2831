// @vitest-environment jsdom
import { act, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { patchSession } from '@/app/session/data/sessionStore';
import { Text } from '@/ui/Text';
import { renderUi } from '@/ui/testing/renderUi';
import { openUnpaidCheckout } from '../data/unpaidHandOff';
import { ResumeUnpaidCheckout } from './ResumeUnpaidCheckout';

vi.mock('./UnpaidCheckout', () => ({
  UnpaidCheckout: ({ orderId }: { orderId: string }) => <Text>Collecting {orderId}</Text>,
}));

const RESTAURANT = {
  id: 'r1',
  name: 'The Copper Pot',
  friendlyId: 'COPPER',
  address: '',
  countryCode: 'GB',
  organizationId: 'o1',
  organizationName: 'The Copper Pot Ltd',
};

it('does not offer an order again after a lock, when it may have been paid', () => {
  patchSession({ selectedRestaurant: RESTAURANT });
  const isCollecting = () => screen.queryByText(/^Collecting/) !== null;
  const unlocked = renderUi(<ResumeUnpaidCheckout />);
  act(() => openUnpaidCheckout({ orderId: 'o1' }));
  expect(isCollecting()).toBe(true);
  unlocked.unmount();
  renderUi(<ResumeUnpaidCheckout />);
  expect(isCollecting()).toBe(false);
});
